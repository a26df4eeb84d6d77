import { useEffect, useRef } from 'react'
import { alertUser } from '../../../kit/ui/index.ts'

/** Work on a post goes on after its panel was left: nobody would see there why it has failed. */
export function useTellIfLeft(isOpen: boolean): (text: string) => void {
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = isOpen
    return () => {
      isShown.current = false
    }
  }, [isOpen])
  return (text) => {
    if (!isShown.current) alertUser(text)
  }
}
