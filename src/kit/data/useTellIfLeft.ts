import { useEffect, useRef } from 'react'
import { alertUser } from '../ui/layers/ask.ts'

/** For work that goes on after its place was left: nobody would see there why it has failed. */
export function useTellIfLeft(isShown: boolean): (text: string) => void {
  const isSeen = useRef(false)
  useEffect(() => {
    isSeen.current = isShown
    return () => {
      isSeen.current = false
    }
  }, [isShown])
  return (text) => {
    if (!isSeen.current) alertUser(text)
  }
}
