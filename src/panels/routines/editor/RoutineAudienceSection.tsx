import { RadioField, SegmentedControlField } from '../../../kit/ui/index.ts'
import { EditorSection, AvailableAfterCreation, type SharedEditorProps } from './EditorSection.tsx'
import { useRoutineFormFields } from './routineStoreHooks.ts'

const VISIBILITIES = [
  { value: 'personal', label: 'Just me' },
  { value: 'team', label: 'My team' },
] as const

// The values of `assistantFieldName` are agreed with the service. They look like code, but are
// never evaluated.
const AUDIENCES = [
  {
    value: 'admins_only',
    label: 'Admins only',
    assistantFieldName: "form.team_audience === 'admins_only'",
  },
  {
    value: 'staff_and_admins',
    label: 'Everyone except clients',
    assistantFieldName: "form.team_audience === 'staff_and_admins'",
  },
] as const

/** Lets admins choose whether a routine is personal or for the team. */
export function RoutineAudienceSection({ routineStore }: SharedEditorProps) {
  const { visibility, team_audience, routine_mode } = useRoutineFormFields(
    routineStore,
    'visibility',
    'team_audience',
    'routine_mode',
  )
  if (routine_mode === 'compare')
    return (
      <EditorSection title="Who is this for?">
        <AvailableAfterCreation label="Who is this for?" hideLabel />
      </EditorSection>
    )
  return (
    <EditorSection title="Who is this for?">
      <SegmentedControlField
        label="Who is this for?"
        hideLabel
        options={VISIBILITIES}
        value={visibility}
        onChange={(next) =>
          routineStore.changeForm({
            visibility: next,
            team_audience: next === 'team' ? (team_audience ?? 'admins_only') : null,
          })
        }
      />
      {visibility === 'team' && (
        <RadioField
          label="Who on the team?"
          options={AUDIENCES}
          help="This routine will run on the schedule you set below. Outputs will be sent to the people in the group you choose — they'll see it in their own QV chat, their notes, or however you decide."
          value={team_audience ?? 'admins_only'}
          onChange={(next) => routineStore.changeForm({ team_audience: next })}
        />
      )}
    </EditorSection>
  )
}
