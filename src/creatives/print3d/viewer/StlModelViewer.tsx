import { RotateCcw, RotateCw } from 'lucide-react'
import { useEffect, useMemo, useRef, useState, type PointerEvent } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  ModalDialog,
  Notice,
  RangeField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { readBodyWithinLimit } from '../../../lib/readBodyWithinLimit.ts'
import { path } from '../../../lib/urls.ts'
import {
  setUpMeshRenderer,
  MAX_WITH_EDGES,
  WebGLUnavailableError,
  type Drawing,
  type ModelView,
} from './setUpMeshRenderer.ts'
import { createTrianglesFromFaces, parseStl, type CadPreviewMesh } from './triangles.ts'
import './viewer.css'

const INITIAL_VIEW: ModelView = { spin: -0.55, tilt: 0.25, zoom: 1, edges: false }
const RADIANS_PER_PIXEL = 0.012
const ROTATION_STEP = 0.3
const MAX_TILT = 1.5
const MAX_BYTES = 100 * 1024 ** 2

const NO_WEBGL =
  '3D preview is unavailable on this device. Download the STL to inspect it in your slicer.'
const CONTEXT_LOST =
  'The 3D preview was interrupted. Reopen this model to reload it; your files are saved.'
const DISPLAY_FAILED =
  'This model could not be displayed. Its saved STL is still available to download.'

const sendRequest = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'The model file could not be loaded.',
})

/** Displays a 3D model, which the user can rotate by dragging. */
export function StlModelViewer({ mesh }: { mesh: CadPreviewMesh }) {
  const [isLarge, setLarge] = useState(false)
  const [view, setView] = useState(INITIAL_VIEW)
  const { triangles, id, error, loading } = useMeshTriangles(mesh)
  const isDetailed = mesh.proof.triangles > MAX_WITH_EDGES
  const rotateModel = (angle: number) =>
    setView(({ spin, ...rest }) => ({ ...rest, spin: spin + angle }))
  const modelViewer = (
    <div className="qv-model-viewer" data-large={isLarge || undefined}>
      {loading && <p role="status">Loading full-detail model…</p>}
      {error && <Notice tone="error">{error}</Notice>}
      {triangles && (
        // A canvas can't be used again after it has lost its WebGL context, so each model gets a
        // new one.
        <ModelCanvas key={`${id} ${isLarge}`} triangles={triangles} view={view} onView={setView} />
      )}
      <Toolbar>
        <Button size="small" aria-label="Rotate left" onClick={() => rotateModel(-ROTATION_STEP)}>
          <RotateCcw aria-hidden="true" />
        </Button>
        <Button size="small" aria-label="Rotate right" onClick={() => rotateModel(ROTATION_STEP)}>
          <RotateCw aria-hidden="true" />
        </Button>
        <Button
          size="small"
          tone="quiet"
          onClick={() => setView(({ edges }) => ({ ...INITIAL_VIEW, edges }))}
        >
          Reset view
        </Button>
        <RangeField
          label="Zoom"
          aria-label="3D zoom"
          min={0.5}
          max={2.5}
          step={0.1}
          value={view.zoom}
          format={(zoom) => `${Math.round(zoom * 100)}%`}
          onChange={(zoom) => setView((now) => ({ ...now, zoom }))}
        />
        <CheckboxField
          label="Mesh edges"
          value={view.edges}
          disabled={isDetailed}
          title={
            isDetailed
              ? 'Mesh edges are available on smaller models to keep the viewer responsive.'
              : undefined
          }
          onChange={(edges) => setView((now) => ({ ...now, edges }))}
        />
        <small>Drag to rotate{isDetailed && ' · high detail'}</small>
      </Toolbar>
    </div>
  )
  return (
    <>
      <div>
        <Button size="small" tone="quiet" onClick={() => setLarge(true)}>
          Enlarge model
        </Button>
      </div>
      {isLarge ? (
        <ModalDialog
          size="full"
          title="Inspect your model"
          closeLabel="Close viewer"
          onClose={() => setLarge(false)}
        >
          {modelViewer}
        </ModalDialog>
      ) : (
        modelViewer
      )}
    </>
  )
}

/** Reads the triangles of a 3D model from the mesh itself, or from its file. */
function useMeshTriangles(mesh: CadPreviewMesh) {
  const { stl_base64, stl_file_id } = mesh
  const isStored = !stl_base64 && stl_file_id !== null
  const file = useLoad(
    ['model file', stl_file_id],
    async (signal) => {
      const response = await sendRequest(path`/api/files/${stl_file_id ?? 0}/download`, {
        read: 'response',
        signal,
      })
      const blob = await readBodyWithinLimit(MAX_BYTES, response)
      if (!blob) throw new Error('Model exceeds the preview limit.')
      return blob.arrayBuffer()
    },
    { enabled: isStored },
  )
  const result = useMemo(() => {
    if (isStored && !file.data) return {}
    let bytes: ArrayBuffer | undefined
    try {
      bytes = stl_base64 ? decodeBase64(stl_base64) : file.data
    } catch (failure) {
      return { error: getErrorMessage(failure) }
    }
    try {
      return {
        triangles: bytes ? parseStl(bytes) : createTrianglesFromFaces(mesh),
        id: createUuid(),
      }
    } catch {
      return { error: DISPLAY_FAILED }
    }
  }, [mesh, stl_base64, isStored, file.data])
  return {
    triangles: result.triangles,
    id: result.id,
    error: file.error ?? result.error,
    loading: file.loading && isStored,
  }
}

interface CanvasProps {
  triangles: Float32Array<ArrayBuffer>
  view: ModelView
  onView: (change: (view: ModelView) => ModelView) => void
}

function ModelCanvas({ triangles, view, onView }: CanvasProps) {
  const canvasRef = useRef<HTMLCanvasElement>(null)
  const drawing = useRef<Drawing>(null)
  const latestView = useRef(view)
  const dragStart = useRef({ x: 0, y: 0, spin: 0, tilt: 0 })
  const [problem, setProblem] = useState<string | null>(null)

  useEffect(() => {
    const canvas = canvasRef.current
    if (!canvas) return
    const drawModel = () => drawing.current?.draw(latestView.current)
    try {
      drawing.current = setUpMeshRenderer(canvas, triangles, () => setProblem(CONTEXT_LOST))
      drawModel()
    } catch (failure) {
      queueMicrotask(() =>
        setProblem(failure instanceof WebGLUnavailableError ? NO_WEBGL : DISPLAY_FAILED),
      )
    }
    const size = new ResizeObserver(drawModel)
    size.observe(canvas)
    return () => {
      size.disconnect()
      drawing.current?.dispose()
      drawing.current = null
    }
  }, [triangles])
  useEffect(() => {
    latestView.current = view
    drawing.current?.draw(view)
  }, [view])

  const handlePointerDown = (event: PointerEvent<HTMLCanvasElement>) => {
    event.currentTarget.setPointerCapture(event.pointerId)
    const { spin, tilt } = view
    dragStart.current = { x: event.clientX, y: event.clientY, spin, tilt }
  }
  const handlePointerMove = (event: PointerEvent<HTMLCanvasElement>) => {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return
    const { x, y, spin, tilt } = dragStart.current
    const tilted = tilt + RADIANS_PER_PIXEL * (event.clientY - y)
    const turned = {
      spin: spin + RADIANS_PER_PIXEL * (event.clientX - x),
      tilt: Math.max(-MAX_TILT, Math.min(MAX_TILT, tilted)),
    }
    onView((now) => ({ ...now, ...turned }))
  }
  if (problem) return <Notice tone="error">{problem}</Notice>
  return (
    <canvas
      ref={canvasRef}
      role="img"
      aria-label="Rotatable 3D prototype preview"
      onPointerDown={handlePointerDown}
      onPointerMove={handlePointerMove}
    />
  )
}

const decodeBase64 = (base64: string): ArrayBuffer =>
  Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)).buffer
