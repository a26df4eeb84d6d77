import { useState } from 'react'

/** Whether something has been the case, from then on: what opened for it stays open. */
export function useEverTrue(isCase: boolean): boolean {
  const [was, setWas] = useState(isCase)
  if (isCase && !was) setWas(true)
  return was || isCase
}
