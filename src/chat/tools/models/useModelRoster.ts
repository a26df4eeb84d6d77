import { useEffect, useState } from 'react'
import { loadModelRoster, readModelRoster, type ModelRoster } from './roster.ts'

/**
 * Returns the available models. There are none until the service has responded, or if the request
 * fails.
 */
export function useModelRoster(): ModelRoster {
  const [roster, setRoster] = useState(() => readModelRoster({}))
  useEffect(() => {
    let isCurrent = true
    loadModelRoster().then(
      (answer) => {
        if (isCurrent) setRoster(answer)
      },
      () => {},
    )
    return () => {
      isCurrent = false
    }
  }, [])
  return roster
}
