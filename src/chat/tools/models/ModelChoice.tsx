import { useSyncExternalStore } from 'react'
import { useSession } from '../../../kit/data/index.ts'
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
  const persona = useSession(personaName)
  const selected = useSyncExternalStore(model.subscribe, model.selected)
  return <ModelPicker {...props} personaName={persona} model={selected} setModel={model.choose} />
}
