/*
 * Connects ModelPicker to the chat store: the store's model part supplies the selected id and
 * takes the new choice, and the session supplies the persona name. The "Learn about models" entry
 * opens the tutorials at one entry.
 */
import { useSyncExternalStore } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import { useChatHost, useChatStore } from '../../useChatState.tsx'
import { ModelPicker } from './ModelPicker.tsx'

/** Selects the model for the next message. The service remembers the choice. */
export function ChatModelPicker({ compact = false }) {
  const { model } = useChatStore()
  const { open } = useChatHost()
  const persona = useSession(personaName)
  // The store's functions are passed without their object, so they must work without relying on
  // "this".
  const selected = useSyncExternalStore(model.subscribe, model.getSelected)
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
