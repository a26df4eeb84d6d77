/*
 * Feeds ModelPicker from the chat store and the session, and rerenders when the store reports
 * another selected model. A choice goes straight to the store, so no copy of it is kept here.
 */
import { useSyncExternalStore } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import { useChatHost, useChatStore } from '../../useChat.tsx'
import { ModelPicker } from './ModelPicker.tsx'

/** The picker for the next message; the service remembers what is chosen. */
export function ModelChoice({ compact = false }) {
  const { model } = useChatStore()
  const { open } = useChatHost()
  const persona = useSession(personaName)
  // React compares successive results of model.selected, so it must return the same value until
  // the selection really changes.
  const selected = useSyncExternalStore(model.subscribe, model.selected)
  return (
    <ModelPicker
      compact={compact}
      personaName={persona}
      model={selected}
      setModel={model.choose}
      onLearnAboutModels={() => open('tutorials', { focusRequest: { id: 'ms-1' } })}
    />
  )
}
