import { useState } from 'react'
import { useLoad, useDebouncedValue } from '../../kit/data/index.ts'
import type { Prototype } from './prototype.ts'
import { loadPreviewMesh } from './requests.ts'
import type { CadPreviewMesh } from './viewer/triangles.ts'

const DEBOUNCE_MS = 450

export interface ModelMesh {
  /** The 3D mesh that shows the prototype. While a new one loads, this is the previous one. */
  mesh: CadPreviewMesh | undefined
  loading: boolean
  /** Explains to the user why there is no mesh yet, or why it couldn't be loaded. */
  message: string
  retry: () => void
}

/**
 * Loads the 3D mesh that shows a prototype. It only reloads if the shape changes, not for changes
 * to texts.
 */
export function usePreviewMesh(prototype: Prototype, enabled: boolean): ModelMesh {
  const { mesh_file_id, units, shape, parameters, design_brief } = prototype
  const { scale_height_mm, model_mode } = design_brief
  const shapeKey = JSON.stringify([
    mesh_file_id,
    units,
    shape,
    parameters,
    scale_height_mm,
    model_mode,
  ])
  const debouncedKey = useDebouncedValue(shapeKey, DEBOUNCE_MS)
  const [waitingMessage, setWaitingMessage] = useState('')
  const load = useLoad(
    ['model preview', debouncedKey],
    (signal) => {
      setWaitingMessage('')
      return loadPreviewMesh(prototype, setWaitingMessage, signal)
    },
    { enabled, keepPreviousData: true, fromCache: true },
  )
  const reloadMesh = () => void load.reload()
  if (!enabled) return { mesh: undefined, loading: false, message: '', retry: reloadMesh }
  const loading = load.refreshing || debouncedKey !== shapeKey
  const failure = loading ? null : load.error
  return {
    mesh: failure ? undefined : load.data,
    loading,
    message: loading ? waitingMessage || 'Checking model geometry…' : (failure ?? ''),
    retry: reloadMesh,
  }
}
