import { useEffect, useState } from 'react'
import { loadModelRoster, readModelRoster, type ModelRoster } from './roster.ts'

/** Empty until the service has responded, or if it fails. */
export function useModelRoster(): ModelRoster {
  const [roster, setRoster] = useState(() => readModelRoster({}))
  useEffect(() => {
    let isCurrent = true
    loadModelRoster().then(
      (answer) => isCurrent && setRoster(answer),
      () => {},
    )
    return () => {
      isCurrent = false
    }
  }, [])
  return roster
}
