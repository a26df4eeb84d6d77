import { useState } from 'react'
import { useActionRunner } from '../../../../kit/data/index.ts'
import { Button, SelectMenu, ErrorNotices, HintText } from '../../../../kit/ui/index.ts'
import type { ContactDefault } from '../../settings.ts'
import type { Settings } from '../../useServiceRequestSettings.ts'
import { loadContactDefaultChoices } from './destinations.ts'
import { SalesRepSettings } from './SalesRepSettings.tsx'

/** Additional settings that are displayed if requests are copied to JobNimbus. */
export function JobNimbusSettings({ settings }: { settings: Settings }) {
  const crm = settings.data?.crm
  if (!crm?.configured || crm.provider !== 'jobnimbus') return null
  return (
    <>
      <ContactDefaultPicker chosen={crm.contact_default} settings={settings} />
      {crm.jobs_enabled && <SalesRepSettings policy={crm.rep_policy} settings={settings} />}
    </>
  )
}

interface ContactDefaultPickerProps {
  chosen: ContactDefault | null
  settings: Settings
}

const getContactDefaultLabel = ({ record_type_name, status_name }: ContactDefault) =>
  `${record_type_name} / ${status_name}`

const REMOVE_DEFAULT = 'none'

function ContactDefaultPicker({ chosen, settings }: ContactDefaultPickerProps) {
  const [choices, setChoices] = useState<ContactDefault[] | null>(null)
  const action = useActionRunner()
  const saveContactDefault = (choice: ContactDefault | null) =>
    void action.run('save', 'New customer contact default', async () => {
      // `sent` is the original record, which must be sent back to the service unchanged.
      await settings.save({ jobnimbus_contact_default: choice?.sent ?? null })
      setChoices(null)
    })
  return (
    <section aria-label="JobNimbus contact settings" className="qv-destination-extra">
      <div>
        <h4>New customer contact default</h4>
        <HintText>{chosen ? getContactDefaultLabel(chosen) : 'No default selected'}</HintText>
      </div>
      {choices ? (
        <SelectMenu
          hideLabel
          label="New customer contact default"
          value=""
          disabled={action.busy}
          options={[
            { value: '', label: 'Choose workflow / status…', disabled: true },
            ...choices.map((choice, index) => ({
              value: String(index),
              label: getContactDefaultLabel(choice),
            })),
            { value: REMOVE_DEFAULT, label: 'Remove default' },
          ]}
          onChange={(value) =>
            saveContactDefault(value === REMOVE_DEFAULT ? null : (choices[Number(value)] ?? null))
          }
        />
      ) : (
        <Button
          size="small"
          busy={action.busy}
          onClick={() =>
            void action.run('load', async () => setChoices(await loadContactDefaultChoices()))
          }
        >
          {action.busy ? 'Loading…' : 'Choose contact default'}
        </Button>
      )}
      <ErrorNotices actionRunner={action} />
    </section>
  )
}
