import { useState } from 'react'
import { useLoad, useDebounced } from '../../kit/data/index.ts'
import type { Prototype } from './prototype.ts'
import { loadMesh } from './requests.ts'
import type { CadPreviewMesh } from './viewer/triangles.ts'

const REST_MS = 450

export interface ModelMesh {
  /** Stays while the next one is made. */
  mesh: CadPreviewMesh | undefined
  loading: boolean
  /** Why there is none yet, or none at all. */
  message: string
  retry: () => void
}

/** The form that a prototype has now: words alone don’t change it. */
export function useMesh(prototype: Prototype, enabled: boolean): ModelMesh {
  const { mesh_file_id, units, shape, parameters, design_brief } = prototype
  const { scale_height_mm, model_mode } = design_brief
  const form = JSON.stringify([mesh_file_id, units, shape, parameters, scale_height_mm, model_mode])
  const rested = useDebounced(form, REST_MS)
  const [waiting, setWaiting] = useState('')
  const load = useLoad(
    ['model preview', rested],
    (signal) => {
      setWaiting('')
      return loadMesh(prototype, setWaiting, signal)
    },
    { when: enabled, keepOld: true, fromCache: true },
  )
  const retry = () => void load.reload()
  if (!enabled) return { mesh: undefined, loading: false, message: '', retry }
  const loading = load.refreshing || rested !== form
  const failure = loading ? null : load.error
  return {
    mesh: failure ? undefined : load.data,
    loading,
    message: loading ? waiting || 'Checking model geometry…' : (failure ?? ''),
    retry,
  }
}
