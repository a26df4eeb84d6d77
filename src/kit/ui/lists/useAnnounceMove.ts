import { useToast } from '../../data/useToast.ts'

/**
 * For "Move up" and "Move down": whoever doesn't see the list hears where the record stands now. Places
 * count from 0.
 */
export function useAnnounceMove(): (index: number, count: number) => void {
  const say = useToast('screen-reader')
  return (index, count) => say(`Moved to place ${index + 1} of ${count}.`)
}
