import { createContext, useContext } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { VoiceState } from './engine/contract.ts'
import type { VoiceStore } from './engine/createVoice.ts'

export const VoiceContext = createContext<VoiceStore | null>(null)

/** The voice conversation itself: to act on it. */
export function useVoiceStore(): VoiceStore {
  const voice = useContext(VoiceContext)
  if (!voice) throw new Error('Put a ChatProvider around this component.')
  return voice
}

/** A part of its state; the component renders again when this part changes. */
export const useVoice = <Part>(pick: (state: VoiceState) => Part): Part =>
  useStore(useVoiceStore(), pick)
