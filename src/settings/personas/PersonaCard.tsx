/*
 * Renders the card of a predefined persona, and the portrait that the custom persona's editor uses
 * too. A card holds no selection, name or voice state: it shows what its props say and reports
 * clicks through `PersonaActions` with the persona's id. The parent then passes new props. Only
 * the portrait has state, for an image that failed to load.
 */
import { memo, useState } from 'react'
import { Badge, Button, Card, Section, useIsPhone } from '../../kit/ui/index.ts'
import type { PersonaNameMode } from '../../lib/persona.ts'
import { resolveAssetUrl } from '../../lib/urls.ts'
import { PersonaNameSelect } from './PersonaNameSelect.tsx'
import type { Persona } from './personas.ts'
import { VoiceButton, type VoiceState } from './VoiceButton.tsx'

/**
 * Actions of the persona cards. The identity of these functions doesn't change, so that a card only
 * re-renders when its own data has changed.
 */
export interface PersonaActions {
  /**
   * The ids are those of the predefined personas, or "custom" for the account's own one.
   */
  select: (id: string) => void
  changeNameMode: (id: string, mode: PersonaNameMode) => void
  playVoice: (id: string) => void
}

interface PersonaCardProps {
  persona: Persona
  nameMode: PersonaNameMode
  selected: boolean
  voice: VoiceState
  actions: PersonaActions
}

/**
 * `memo` compares the props by identity, so the parent has to pass the same `persona` and
 * `actions` objects each time. A new object for either would re-render the card even if its
 * content were equal.
 */
export const PersonaCard = memo(function PersonaCard(props: PersonaCardProps) {
  const { persona, nameMode, selected, voice, actions } = props
  const { id, name, nickname } = persona
  const isPhone = useIsPhone()
  // Opening the card selects the persona. Phones also get a separate button for this, which
  // disappears once the persona is active.
  return (
    <Card
      className="qv-persona-card"
      data-persona={id}
      selected={selected}
      onOpen={() => actions.select(id)}
      startContent={<PersonaPortrait imagePath={persona.avatar} name={name} />}
      title={name}
      endContent={
        <>
          {nickname && <small>(“{nickname}”)</small>}
          {selected && <Badge tone="accent">✓ Active</Badge>}
        </>
      }
      note={persona.desc}
      actions={
        <>
          <VoiceButton state={voice} onToggle={() => actions.playVoice(id)} />
          {isPhone && !selected && (
            <Button size="small" onClick={() => actions.select(id)}>
              Select
            </Button>
          )}
          <PersonaNameSelect
            mode={nameMode}
            properName={name}
            nickname={nickname}
            onChange={(mode) => actions.changeNameMode(id, mode)}
          />
        </>
      }
    >
      <Section title="About this persona" isCollapsedOnPhone hidesTitleFromAssistant>
        <PersonaDetails persona={persona} />
      </Section>
    </Card>
  )
})

const PersonaDetails = ({ persona }: { persona: Persona }) => (
  <div className="qv-persona-about">
    <p>
      <strong>Style:</strong> {persona.style}
    </p>
    <p>
      <em>{persona.sample}</em>
    </p>
    <div>
      <BulletList title="Specialties" points={persona.specialties} />
      <BulletList title="Best for" points={persona.bestFor} />
    </div>
  </div>
)

/**
 * The texts serve as React keys, so a list mustn't contain the same point twice.
 */
const BulletList = ({ title, points }: { title: string; points: readonly string[] }) => (
  <div data-points={title}>
    <strong>{title}</strong>
    <ul>
      {points.map((point) => (
        <li key={point}>{point}</li>
      ))}
    </ul>
  </div>
)

/** Image of a persona. Renders nothing if the image can't be loaded. */
export function PersonaPortrait({ imagePath, name }: { imagePath: string; name: string }) {
  // Holds the URL that failed instead of a flag, so that another image gets its own chance. If
  // a.png fails and the path changes to b.png, the two URLs differ and the image is rendered
  // again. A flag would keep the portrait hidden until the component is mounted anew.
  const [brokenUrl, setBrokenUrl] = useState('')
  const url = resolveAssetUrl(imagePath)
  if (brokenUrl === url) return null
  return (
    <img
      className="qv-persona-portrait"
      src={url}
      alt={name}
      width="48"
      height="48"
      onError={() => setBrokenUrl(url)}
    />
  )
}
