import { useEffect, useState } from 'react'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import {
  getUploadPolicy,
  getLoadedUploadPolicy,
  type UploadPolicy,
  type UploadSurface,
} from './uploadPolicy.ts'

interface PolicyState {
  policy: UploadPolicy | null
  loading: boolean
  error: string | null
}

interface UploadPolicyState extends PolicyState {
  /** Requests the upload policy again after a failure. */
  retry: () => void
}

export function useUploadPolicy(surface: UploadSurface = 'chat_send'): UploadPolicyState {
  const [state, setState] = useState(() => getInitialPolicyState(surface))
  const [tries, setTries] = useState(1)
  if (state.surface !== surface) setState(getInitialPolicyState(surface))

  useEffect(() => {
    let isCurrent = true
    const finishPolicyLoading = (change: Partial<PolicyState>) => {
      if (isCurrent) setState((current) => ({ ...current, ...change, loading: false }))
    }
    getUploadPolicy(surface).then(
      (policy) => finishPolicyLoading({ policy, error: null }),
      (failure) =>
        finishPolicyLoading({ error: getErrorMessage(failure) || 'Upload policy unavailable.' }),
    )
    return () => {
      isCurrent = false
    }
  }, [surface, tries])

  const retryLoadingUploadPolicy = () => {
    setState((current) => ({ ...current, loading: true, error: null }))
    setTries(tries + 1)
  }
  return { ...state, retry: retryLoadingUploadPolicy }
}

function getInitialPolicyState(surface: UploadSurface): PolicyState & { surface: UploadSurface } {
  const policy = getLoadedUploadPolicy(surface)
  return { surface, policy, loading: !policy, error: null }
}
