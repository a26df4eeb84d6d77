import { memo, useState } from 'react'
import { useActionRunner, useForm, useStableCallback } from '../../../../kit/data/index.ts'
import {
  Button,
  EditForm,
  ErrorNotices,
  HintText,
  Section,
  Select,
  SelectField,
} from '../../../../kit/ui/index.ts'
import type { RepPolicy } from '../../settings.ts'
import type { Settings } from '../../useServiceRequestSettings.ts'
import { loadSalesRepsAndUsers, type SalesRepChoices } from './destinations.ts'

interface SalesRepProps {
  policy: RepPolicy | null
  settings: Settings
}

/** Lets the user select who gets new work in JobNimbus, and match its sales reps with teammates. */
export function SalesRepSettings({ policy, settings }: SalesRepProps) {
  const [choices, setChoices] = useState<SalesRepChoices | null>(null)
  const action = useActionRunner()
  return (
    <section aria-label="JobNimbus sales rep settings" className="qv-destination-extra">
      <div>
        <h4>Default sales rep</h4>
        {!choices && (
          <HintText>{policy?.name || policy?.default || 'No default selected'}</HintText>
        )}
        <HintText>
          Receives new inbound Jobs. Reassignments in JobNimbus sync to the teammate’s My Leads.
        </HintText>
      </div>
      {choices ? (
        <SalesRepAssignmentForm
          choices={choices}
          policy={policy}
          settings={settings}
          onClose={() => setChoices(null)}
        />
      ) : (
        <Button
          size="small"
          busy={action.busy}
          onClick={() =>
            void action.run('load', async () => setChoices(await loadSalesRepsAndUsers()))
          }
        >
          {action.busy
            ? 'Loading…'
            : policy?.default
              ? 'Edit default sales rep'
              : 'Choose default sales rep'}
        </Button>
      )}
      <ErrorNotices actionRunner={action} />
    </section>
  )
}

interface RepFormProps extends SalesRepProps {
  choices: SalesRepChoices
  onClose: () => void
}

function SalesRepAssignmentForm({
  choices: { reps, users },
  policy,
  settings,
  onClose,
}: RepFormProps) {
  const [initialValues] = useState(() => ({
    default: policy?.default ?? '',
    // Leave out users who are no longer on the team.
    map: Object.fromEntries(
      Object.entries(policy?.map ?? {}).filter(([, id]) => users.some((user) => user.id === id)),
    ),
  }))
  const form = useForm(
    initialValues,
    async (values) => {
      await settings.save({ jobnimbus_rep_policy: values })
      return values
    },
    { onSaved: onClose },
  )
  const removal = useActionRunner()
  const setTeammateOfRep = useStableCallback((rep: string, id: number | null) => {
    const { [rep]: _, ...others } = form.values.map
    form.change({ map: id === null ? others : { ...others, [rep]: id } })
  })
  return (
    <EditForm
      form={form}
      label="Default sales rep"
      columns={1}
      saveLabel={form.saving ? 'Saving…' : 'Save sales rep'}
      canSave={form.values.default !== '' && !removal.busy}
      onCancel={onClose}
    >
      <SelectField
        label="Default sales rep"
        disabled={form.saving || removal.busy}
        options={[
          { value: '', label: 'Select a JobNimbus rep…' },
          ...reps.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        {...form.field('default')}
      />
      <Section
        title="Match reps to Quorvin teammates"
        className="qv-section-quiet"
        hidesTitleFromAssistant
      >
        <p>Matching emails link automatically. Choose a teammate when their addresses differ.</p>
        <table className="qv-rep-matches">
          <thead>
            <tr>
              <th>JobNimbus rep</th>
              <th>Quorvin teammate</th>
            </tr>
          </thead>
          <tbody>
            {reps.map((rep) => (
              <RepMatch
                key={rep.id}
                rep={rep}
                users={users}
                disabled={form.saving || removal.busy}
                value={form.values.map[rep.id] ?? null}
                onChange={setTeammateOfRep}
              />
            ))}
          </tbody>
        </table>
      </Section>
      {policy?.default && (
        <div>
          <Button
            tone="quiet"
            size="small"
            busy={removal.busy}
            disabled={form.saving}
            onClick={() =>
              void removal.run('remove', 'Default sales rep', async () => {
                await settings.save({ jobnimbus_rep_policy: null })
                form.discard()
                onClose()
              })
            }
          >
            Remove default
          </Button>
          <ErrorNotices actionRunner={removal} />
        </div>
      )}
    </EditForm>
  )
}

interface RepMatchProps {
  rep: SalesRepChoices['reps'][number]
  users: SalesRepChoices['users']
  disabled: boolean
  value: number | null
  onChange: (rep: string, id: number | null) => void
}

const RepMatch = memo(({ rep, users, disabled, value, onChange }: RepMatchProps) => {
  const userWithSameEmail = users.find(({ id }) => id === rep.match)
  return (
    <tr>
      <td>{rep.name}</td>
      <td>
        <Select
          aria-label={`Quorvin teammate for ${rep.name}`}
          disabled={disabled}
          value={value}
          options={[
            {
              value: null,
              label: userWithSameEmail
                ? `Email match · ${userWithSameEmail.name}`
                : 'No email match',
            },
            ...users.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          onChange={(id) => onChange(rep.id, id)}
        />
      </td>
    </tr>
  )
})
RepMatch.displayName = 'RepMatch'
