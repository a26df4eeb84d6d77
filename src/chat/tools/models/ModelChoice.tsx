import { useSyncExternalStore } from 'react'
import { personaName } from '../../../lib/session.ts'
import { useChatStore } from '../../useChat.tsx'
import { ModelPicker } from './ModelPicker.tsx'

interface ModelChoiceProps {
  compact?: boolean
  onLearnAboutModels?: () => void
}

/** The picker for the next message; the service remembers what is chosen. */
export function ModelChoice(props: ModelChoiceProps) {
  const { model } = useChatStore()
  const selected = useSyncExternalStore(model.subscribe, model.selected)
  return (
    <ModelPicker {...props} personaName={personaName()} model={selected} setModel={model.choose} />
  )
}
