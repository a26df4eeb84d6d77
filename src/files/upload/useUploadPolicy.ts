import { useEffect, useState } from 'react'
import { messageOf } from '../../lib/messageOf.ts'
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

interface AskedPolicy extends PolicyState {
  /** Requests the policy again after a failure. */
  retry: () => void
}

export function useUploadPolicy(surface: UploadSurface = 'chat_send'): AskedPolicy {
  const [state, setState] = useState(() => startOf(surface))
  const [tries, setTries] = useState(1)
  if (state.surface !== surface) setState(startOf(surface))

  useEffect(() => {
    let isCurrent = true
    const settle = (change: Partial<PolicyState>) => {
      if (isCurrent) setState((before) => ({ ...before, ...change, loading: false }))
    }
    getUploadPolicy(surface).then(
      (policy) => settle({ policy, error: null }),
      (failure) => settle({ error: messageOf(failure) || 'Upload policy unavailable.' }),
    )
    return () => {
      isCurrent = false
    }
  }, [surface, tries])

  const retry = () => {
    setState((before) => ({ ...before, loading: true, error: null }))
    setTries(tries + 1)
  }
  return { ...state, retry }
}

function startOf(surface: UploadSurface): PolicyState & { surface: UploadSurface } {
  const policy = knownUploadPolicy(surface)
  return { surface, policy, loading: !policy, error: null }
}
