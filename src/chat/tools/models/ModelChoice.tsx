import { useSyncExternalStore } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import { useChatHost, useChatStore } from '../../useChat.tsx'
import { ModelPicker } from './ModelPicker.tsx'

/** The picker for the next message; the service remembers what is chosen. */
export function ModelChoice({ compact = false }) {
  const { model } = useChatStore()
  const { offers, open } = useChatHost()
  const persona = useSession(personaName)
  const selected = useSyncExternalStore(model.subscribe, model.selected)
  const showLesson = () => open('tutorials', { focusRequest: { id: 'ms-1' } })
  return (
    <ModelPicker
      compact={compact}
      personaName={persona}
      model={selected}
      setModel={model.choose}
      onLearnAboutModels={offers('tutorials') ? showLesson : undefined}
    />
  )
}
