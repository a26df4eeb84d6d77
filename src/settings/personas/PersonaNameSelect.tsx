/*
 * Shows a select for the name of one persona, with a help text next to it. It keeps no state: the
 * current mode comes in through the props and a new choice goes out through onChange. The check
 * for a distinct nickname decides the options, the shown value and whether the select is enabled.
 */
import { HelpTrigger, SelectField } from '../../kit/ui/index.ts'
import type { PersonaNameMode } from '../../lib/persona.ts'
import { getNicknameIfDifferent } from './personas.ts'

interface PersonaNameSelectProps {
  mode: PersonaNameMode
  properName: string
  nickname: string | null
  onChange: (mode: PersonaNameMode) => void
}

/** Field for choosing whether a persona uses its full name or its nickname. */
export function PersonaNameSelect(props: PersonaNameSelectProps) {
  const { mode, properName, nickname, onChange } = props
  // A falsy result means there is just one name to offer. The select is then disabled and shows
  // 'proper' even if mode is 'nickname', because otherwise its value would have no matching
  // option.
  const otherName = getNicknameIfDifferent({ name: properName, nickname })
  const options: { value: PersonaNameMode; label: string }[] = [
    { value: 'proper', label: properName },
  ]
  if (otherName) options.push({ value: 'nickname', label: otherName })
  return (
    <div className="qv-persona-name-control">
      <SelectField
        label="Name to use"
        assistantFieldName="Assistant name"
        options={options}
        value={otherName ? mode : 'proper'}
        disabled={!otherName}
        title={otherName && mode === 'nickname' ? otherName : properName}
        onChange={onChange}
      />
      <HelpTrigger variant="assistant-help" title={`Name to use — ${properName}`}>
        <p>
          Choose a name, then select “Hear voice” to listen to it. Each persona keeps its own
          choice. The voice and personality stay the same, and listening doesn’t activate the
          persona.
        </p>
        <p>
          The name takes effect once this persona is selected and you choose “Save Changes.” Then it
          is used in the main chat, the website chat widget, phone greetings and email replies.
        </p>
        <p>
          Some personas have only one name. To give your custom persona a nickname, open its editor.
          People’s names and call transfers are set up elsewhere.
        </p>
      </HelpTrigger>
    </div>
  )
}
