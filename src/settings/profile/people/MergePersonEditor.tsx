/*
 * Merges `person`, the duplicate, into another person that the user selects. Submitting runs
 * `confirmAndMerge`, which asks for confirmation before it calls the form's own `submit`. `save`
 * then looks up the person to keep, merges the records and expands the one that remains.
 */
import type { FormEvent } from 'react'
import { confirmAction, EditForm, HintText, SelectField } from '../../../kit/ui/index.ts'
import type { MyFactsPerson } from './people.ts'
import { mergePeople } from './peopleRequests.ts'
import { EditorHeading } from './EditorHeading.tsx'
import { usePeopleEditorForm, type EditorProps } from './usePeopleEditorForm.ts'

/**
 * Stands for an empty selection, so no person may have 0 as their `subject_id`.
 */
const NOT_CHOSEN = 0

/** Lets the user merge a person that exists twice into the record to keep. */
export function MergePersonEditor({
  person,
  people,
  allPeople,
}: EditorProps & { allPeople: readonly MyFactsPerson[] }) {
  // Compares objects, not ids: `person` must be the very object in `allPeople`, or it would be
  // offered as its own merge target.
  const otherPeople = allPeople.filter((other) => other !== person)
  const findOtherPerson = (id: number) => otherPeople.find(({ subject_id }) => subject_id === id)
  const formProps = usePeopleEditorForm({
    people,
    record: person,
    getFields: () => ({ target: NOT_CHOSEN }),
    async save({ target }, duplicate) {
      const keptPerson = findOtherPerson(target)
      if (!keptPerson) throw new Error('Choose the person record Quorvin should keep.')
      // The order matters: the duplicate comes first, then the person to keep.
      await mergePeople(duplicate, keptPerson)
      // Skipped if the merge fails, because the rejected promise ends `save` here.
      people.expand([keptPerson.subject_id])
    },
    // The duplicate can only be merged once, so another person can't be selected during the save.
    isLockedDuringSave: true,
  })
  const { form } = formProps

  // Returns false without submitting if a save is running or the user declines. `preventDefault`
  // stops the browser from submitting the form itself.
  async function confirmAndMerge(event?: FormEvent): Promise<boolean> {
    event?.preventDefault()
    // Don't ask again after a double click.
    if (form.saving) return false
    const keptPerson = findOtherPerson(form.values.target)
    // If the selected person was deleted in the meantime, there is nothing to confirm, because
    // `save` shows an error.
    const isConfirmed = !keptPerson || confirmAction(getMergeQuestion(person, keptPerson))
    return isConfirmed && form.submit()
  }
  const isChosen = form.values.target !== NOT_CHOSEN
  // `form` must follow the `formProps` spread, which contains the original form. Otherwise,
  // submitting would skip the confirmation.
  return (
    <EditForm
      {...formProps}
      form={{ ...form, submit: confirmAndMerge }}
      label="Merge duplicate person"
      saveLabel="Merge records"
      canSave={isChosen && formProps.canSave}
      columns={1}
    >
      <EditorHeading>Merge duplicate person</EditorHeading>
      <HintText>
        Choose the identity to keep. Quorvin will move this record’s facts, relationships, dates,
        reminders, and memory links to it. Exact duplicate facts are consolidated; conflicts stop
        the merge without making partial changes.
      </HintText>
      <SelectField
        label="Keep this person"
        required
        autoFocus
        help={
          isChosen &&
          'The selected person remains the primary record. This card’s valid name and nicknames become aliases so future mentions resolve to the kept identity.'
        }
        {...form.field('target')}
        options={[
          { value: NOT_CHOSEN, label: 'Choose a person…' },
          ...otherPeople.map(toPersonOption),
        ]}
      />
    </EditForm>
  )
}

const getMergeQuestion = ({ display_name: duplicate }: MyFactsPerson, kept: MyFactsPerson) =>
  `Merge ${duplicate} into ${kept.display_name}? ${kept.display_name} will be kept and the other name will become an alias.`

const toPersonOption = (person: MyFactsPerson) => {
  const { subject_id: value, display_name: name, relationship_to_owner: relationship } = person
  // "(You)" takes precedence over a relationship. Someone named Ana with the relationship "sister"
  // is listed as "Ana — sister".
  const suffix = person.is_self ? ' (You)' : relationship && ` — ${relationship}`
  // Without the fallback, a missing relationship could appear in the label as "null" or
  // "undefined".
  return { value, label: `${name}${suffix || ''}` }
}
