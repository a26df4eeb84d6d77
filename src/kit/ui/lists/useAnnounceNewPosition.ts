import { useToast } from '../../data/useToast.ts'

/**
 * Returns a function that announces a record's new position to screen reader users after "Move up"
 * and "Move down". `index` starts at 0.
 */
export function useAnnounceNewPosition(): (index: number, count: number) => void {
  const announce = useToast('screen-reader')
  return (index, count) => announce(`Moved to position ${index + 1} of ${count}.`)
}
