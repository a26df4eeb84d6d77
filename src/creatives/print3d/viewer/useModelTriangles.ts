/*
 * Turns a mesh from the service into triangles for the viewer, whichever form its shape has.
 * Embedded STL data comes first, then a stored file, which is downloaded, and finally vertices and
 * faces. Failures to load or parse are returned as an error text instead of being thrown during
 * rendering.
 */
import { useMemo } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import { readBodyWithinLimit } from '../../../lib/readBodyWithinLimit.ts'
import { path } from '../../../lib/urls.ts'
import { createTrianglesFromFaces, parseStl, type CadPreviewMesh } from './triangles.ts'

/**
 * 100 MiB is enough for the largest STL that the parser accepts: 2,000,000 triangles take
 * 100,000,084 bytes.
 */
const MAX_FILE_BYTES = 100 * 1024 ** 2

export const DISPLAY_FAILED =
  'This model could not be displayed. Its saved STL is still available to download.'

/** Returns the triangles of a 3D model. If they are in a stored file, this loads the file first. */
export function useModelTriangles(mesh: CadPreviewMesh) {
  const { stl_base64, stl_file_id } = mesh
  const isInStoredFile = !stl_base64 && stl_file_id !== null
  const file = useLoad(
    ['model file', stl_file_id],
    (signal) => loadStlFile(stl_file_id ?? 0, signal),
    { enabled: isInStoredFile },
  )
  // Parsing is costly and creates a new ID each time, which would replace the canvas. It therefore
  // runs again only if the mesh object or the file changes, so callers should keep passing the
  // same object.
  const parsed = useMemo(
    () => (isInStoredFile && !file.data ? null : parseModel(mesh, file.data)),
    [mesh, isInStoredFile, file.data],
  )
  return {
    model: parsed?.model,
    error: file.error ?? parsed?.error,
    isLoading: file.loading && isInStoredFile,
  }
}

const sendRequest = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'The model file could not be loaded.',
})

async function loadStlFile(fileId: number, signal: AbortSignal): Promise<ArrayBuffer> {
  const response = await sendRequest(path`/api/files/${fileId}/download`, {
    read: 'response',
    signal,
  })
  const blob = await readBodyWithinLimit(MAX_FILE_BYTES, response)
  if (!blob) throw new Error('Model exceeds the preview limit.')
  return blob.arrayBuffer()
}

interface ParsedModel {
  model?: {
    /** Differs for each parsed model, so that it can be used as a React key. */
    id: string
    triangles: Float32Array<ArrayBuffer>
  }
  error?: string
}

function parseModel(mesh: CadPreviewMesh, storedFile: ArrayBuffer | undefined): ParsedModel {
  let stlFile: ArrayBuffer | undefined
  // Decoding has its own `try`, so that invalid base64 is reported with its own message rather
  // than the general one below.
  try {
    stlFile = mesh.stl_base64 ? decodeBase64(mesh.stl_base64) : storedFile
  } catch (failure) {
    return { error: getErrorMessage(failure) }
  }
  try {
    const triangles = stlFile ? parseStl(stlFile) : createTrianglesFromFaces(mesh)
    return { model: { id: createUuid(), triangles } }
  } catch {
    return { error: DISPLAY_FAILED }
  }
}

/**
 * `atob` returns one character per byte, with codes from 0 to 255, so each code fits in one array
 * element.
 */
const decodeBase64 = (base64: string): ArrayBuffer =>
  Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)).buffer
