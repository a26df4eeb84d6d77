import { useEffect, useState } from 'react'
import {
  getUploadPolicy,
  knownUploadPolicy,
  type UploadPolicy,
  type UploadSurface,
} from './uploadPolicy.ts'

interface PolicyState {
  policy: UploadPolicy | null
  loading: boolean
  error: string | null
}

export function useUploadPolicy(surface: UploadSurface = 'chat_send'): PolicyState {
  const [state, setState] = useState(() => startOf(surface))
  if (state.surface !== surface) setState(startOf(surface))

  useEffect(() => {
    let isCurrent = true
    const settle = (change: Partial<PolicyState>) => {
      if (isCurrent) setState((before) => ({ ...before, ...change, loading: false }))
    }
    getUploadPolicy(surface).then(
      (policy) => settle({ policy, error: null }),
      (error: Error) => settle({ error: error.message || 'Upload policy unavailable.' }),
    )
    return () => {
      isCurrent = false
    }
  }, [surface])

  return state
}

function startOf(surface: UploadSurface): PolicyState & { surface: UploadSurface } {
  const policy = knownUploadPolicy(surface)
  return { surface, policy, loading: !policy, error: null }
}
