import { useTextKeptInStudio } from '../panel/useTextKeptInStudio.ts'
import { getMockupChangeKey } from './mockupWrites.ts'

/**
 * The text in which the user describes what to change about a mockup. It is restored when they come
 * back.
 */
export function useMockupChangeInstructions(designId: number) {
  const [text, setText, clearSentText] = useTextKeptInStudio(getMockupChangeKey(designId))
  return { text, setText, clearSentText }
}
