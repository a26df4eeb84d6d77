/*
 * Keeps three linked tables: people, facts about them and important dates. New entries, including
 * the samples, go through savePersonDetail, which picks the rules for their kind and finds or adds
 * the person by name. Edits use the same save functions with the existing record, after comparing
 * revisions. A date can have a reminder in another feature, linked by a key made from the date's
 * ID, so the two must be changed and removed together. Deleting or merging a person also takes
 * care of the records that point to them.
 */
import { formatDate } from '../../../src/lib/time.ts'
import { formatUtcIsoDate } from '../../../src/lib/timeZones.ts'
import { dateFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import reminders from '../reminders/reminders.ts'

interface Subject {
  id: number
  display_name: string
  /**
   * Marks the user. Entries that name no subject are about this person.
   */
  is_self: boolean
  relationship_to_owner: string
  /**
   * Other names under which new entries find this person, such as "Erik" for Erik Lindqvist.
   */
  aliases: string[]
  context_notes: string
  /**
   * Clients send back the number they last saw. A different one means that the record has changed
   * since.
   */
  revision: number
}

interface SubjectRecord {
  id: number
  /**
   * The ID of the person, which a merge redirects to the remaining one.
   */
  subject_id: number
  source: string
  source_thread_id: number | null
  revision: number
}

interface Fact extends SubjectRecord {
  /** The person's relationship to the user. Only set if the fact is about a relationship. */
  relationship: string
  /**
   * The person at the other end of the relationship, as a name rather than an ID. Empty if the
   * relationship is to the user.
   */
  anchor_subject_name: string
  details: string
  /**
   * "relationship" separates these facts from the others, both in the list and when they are
   * edited.
   */
  category: string
  attribute_key: string
  value_type: string
  value: unknown
  mention_count: number
}

interface ImportantDate extends SubjectRecord {
  date_type: string
  /**
   * Year, month and day as in "2014-03-09". Saving rejects other formats.
   */
  the_date: string
  recurs_annually: boolean
  /**
   * Required unless the date is a birthday or an anniversary, since other types don't explain
   * themselves.
   */
  label: string
  reminder: { active: boolean; offset_value: number; offset_unit: string }
}

/**
 * Endpoints for people in the user's life, with facts and dates about them. The service returns
 * errors as short codes, which the app turns into sentences.
 */
export default function peopleAndDates(world: World) {
  const subjects = world.table<Subject>({
    item: 'person',
    revision: true,
    blank: { is_self: false, relationship_to_owner: '', aliases: [], context_notes: '' },
  })
  const blank = { source: 'stated', source_thread_id: null }
  const facts = world.table<Fact>({
    item: 'fact',
    revision: true,
    blank: {
      ...blank,
      relationship: '',
      anchor_subject_name: '',
      details: '',
      category: 'attribute',
      attribute_key: '',
      value_type: 'text',
      value: '',
      mention_count: 1,
    },
  })
  const dates = world.table<ImportantDate>({
    item: 'date',
    revision: true,
    blank: {
      ...blank,
      label: '',
      recurs_annually: true,
      reminder: { active: false, offset_value: 1, offset_unit: 'months' },
    },
  })

  // Compares display names and aliases and returns the first match.
  const findPersonByName = (name: string) =>
    subjects
      .all()
      .find((it) =>
        [it.display_name, ...it.aliases].some((personName) => isSameName(personName, name)),
      )

  /** Returns the person that a fact or date is about. If the person is new, they are added. */
  const createOrUpdatePerson = (input: Input): Subject => {
    const name = String(input.subject ?? '').trim()
    // A pronoun would otherwise be added as a person with that name.
    if (/^(she|he|they|her|him|them)$/i.test(name))
      throw buildValidationError('Invalid structured-memory subject: pronoun_subject')
    // Without a name, the entry is about the user.
    const existing = name ? findPersonByName(name) : subjects.all().find((it) => it.is_self)
    const relationship = String(input.relationship ?? '').trim()
    // An entry that mentions no relationship must not erase the stored one.
    if (existing && (!relationship || existing.relationship_to_owner === relationship))
      return existing
    if (existing?.is_self) throw buildValidationError('self_cannot_have_owner_relationship')
    // A known person gets the new relationship to the user. An unknown one is added with it.
    return existing
      ? subjects.change(existing.id, { relationship_to_owner: relationship })
      : subjects.add({ display_name: name, relationship_to_owner: relationship })
  }

  const saveImportantDate = (input: Input, existingDate?: ImportantDate) => {
    const { date_type = 'birthday', the_date = '', label = '', recurs_annually } = input
    if (!/^\d{4}-\d\d-\d\d$/.test(the_date)) throw buildValidationError('invalid_date')
    // These checks come before the person is looked up, so that a rejected date doesn't leave a
    // new person behind.
    if (!['birthday', 'anniversary'].includes(date_type) && !label.trim())
      throw buildValidationError('date_label_required')
    const subject_id = createOrUpdatePerson(input).id
    // A person has one birthday, whatever its label. Other dates are the same if type and label
    // match, so two renewals with different labels can coexist. The date being edited is skipped,
    // or it would conflict with itself.
    const same = dates
      .all()
      .find(
        (it) =>
          it.id !== existingDate?.id &&
          it.subject_id === subject_id &&
          it.date_type === date_type &&
          (date_type === 'birthday' || it.label === label),
      )
    if (same) {
      const code = same.the_date === the_date ? 'duplicate_date' : 'different_date_already_stored'
      // An edit fails with status 422. A new date gets status 200 with a "conflict" body instead.
      // Both are thrown, so nothing is stored.
      throw existingDate
        ? buildValidationError(code)
        : refuse(200, { status: 'conflict', error: code })
    }
    // Only an explicit false turns off the yearly recurrence. A request without the flag gets it.
    const row = {
      subject_id,
      date_type,
      the_date,
      label,
      recurs_annually: recurs_annually !== false,
    }
    if (!existingDate) return dates.add(row)
    const day = dates.change(existingDate.id, row)
    // The reminder contains its own copy of the name, label and day, so it has to be written again
    // after a change.
    if (day.reminder.active) saveImportantDateReminder(day)
    return day
  }
  /**
   * Creates a reminder one month before an important date, such as a birthday. If the date recurs
   * every year, so does the reminder.
   */
  const saveImportantDateReminder = ({
    id,
    subject_id,
    date_type,
    label,
    the_date,
    recurs_annually,
  }: ImportantDate) =>
    world.use(reminders).saveReminder(
      {
        recordKey: `date ${id}`,
        message: `${label || `${subjects.get(subject_id).display_name}’s ${date_type}`}: ${formatDate(the_date, { year: false })}`,
        start: `${getSameDayOfPreviousMonth(the_date)}T09:00`,
        frequency: recurs_annually ? 'years' : 'once',
        interval: 1,
      },
      () => setDateReminderState(id, false),
    )
  // Replaces the whole reminder object. The offset is fixed at one month, in line with the start
  // that saveImportantDateReminder calculates.
  const setDateReminderState = (id: unknown, active: boolean) =>
    dates.change(id, { reminder: { active, offset_value: 1, offset_unit: 'months' } })
  // Marks the date as active first, then creates the reminder from the changed record. The result
  // is what the remind endpoint returns as next_at.
  const activateDateReminder = (id: unknown) =>
    saveImportantDateReminder(setDateReminderState(id, true))
  // The reminder is stored elsewhere and would outlive its date if only the date were removed.
  const removeImportantDateAndReminder = (id: number) => {
    world.use(reminders).deleteReminder(`date ${id}`)
    dates.remove(id)
  }

  const savePersonFact = (input: Input, existingFact?: Fact) => {
    const { attribute_key = '', value, value_type = 'text', category = 'attribute' } = input
    if (!attribute_key.trim()) throw buildValidationError('attribute_required')
    // Compares with undefined and the empty string, so that false and 0 remain valid values.
    if (value === undefined || value === '') throw buildValidationError('fact_value_required')
    // The person is looked up after the checks, because this step can add someone.
    const row = {
      subject_id: createOrUpdatePerson(input).id,
      attribute_key,
      value,
      value_type,
      category,
    }
    return existingFact ? facts.change(existingFact.id, row) : facts.add(row)
  }

  const saveRelationship = (input: Input, existingFact?: Fact) => {
    const { relationship = '', related_to = '', details = '' } = input
    if (!relationship.trim()) throw buildValidationError('relationship_required')
    if (related_to && isSameName(related_to, String(input.subject)))
      throw buildValidationError('self_referential_relationship')
    // With related_to, the label describes the tie to that other person. It is blanked here so
    // that it doesn't overwrite the relationship to the user: "friend" of Erik doesn't make
    // someone the user's friend.
    const person = createOrUpdatePerson({ ...input, ...(related_to && { relationship: '' }) })
    // Reached if the subject is the user and related_to is set. Without related_to,
    // createOrUpdatePerson has already refused the label.
    if (person.is_self) throw buildValidationError('relationship_requires_person_and_label')
    const row = {
      subject_id: person.id,
      category: 'relationship',
      relationship,
      anchor_subject_name: related_to,
      details,
    }
    return existingFact ? facts.change(existingFact.id, row) : facts.add(row)
  }

  // Kinds other than these three are saved as plain facts. Preferences share the key "likes",
  // whatever key the input has.
  const savePersonDetail = (input: Input) => {
    if (input.kind === 'date') return saveImportantDate(input)
    if (input.kind === 'relationship') return saveRelationship(input)
    if (input.kind === 'preference')
      return savePersonFact({ ...input, category: 'preference', attribute_key: 'likes' })
    return savePersonFact(input)
  }
  // People come first, because the entries refer to them by name or alias. In the opposite order,
  // "Erik" would be added as a separate person.
  for (const person of SUBJECTS) subjects.add(person)
  for (const entry of ENTRIES) savePersonDetail(entry)
  const [first] = dates.all()
  if (first) activateDateReminder(first.id)

  // Groups the records by person. The raw value stays next to display_value, so that a boolean can
  // be shown as "Yes" and still be edited as a boolean.
  world.on('GET /api/my-facts', () => ({
    people: subjects.all().map(({ id, ...person }) => {
      const personFacts = facts.all().filter((it) => it.subject_id === id)
      const isRelationship = ({ category }: Fact) => category === 'relationship'
      return {
        ...person,
        subject_id: id,
        relationships: personFacts.filter(isRelationship),
        dates: dates.all().filter((it) => it.subject_id === id),
        facts: personFacts
          .filter((it) => !isRelationship(it))
          .map((it) => ({ ...it, display_value: replaceBooleanWithYesNo(it.value) })),
      }
    }),
  }))
  world.on('POST /api/my-facts', ({ json }) => {
    savePersonDetail(json<Input>())
  })

  world.on('PATCH /api/my-facts/subject/:id', ({ params, json }) => {
    // The request calls the context notes "notes".
    const { display_name = '', notes = '', ...input } = json<Subject & { notes: string }>()
    const existing = subjects.get(params.id)
    throwIfRevisionIsStale(existing, input.revision)
    if (!display_name.trim()) throw buildValidationError('relationship_requires_person_and_label')
    const names = [display_name, ...(input.aliases ?? [])]
    // A name may be unused or already belong to this person, but not to someone else. The
    // comparison relies on the table returning the same object from both lookups.
    if (names.some((name) => (findPersonByName(name) ?? existing) !== existing))
      throw buildValidationError('subject_identity_conflict')
    // Fields that the request leaves out are emptied, not kept, so clients have to send the
    // complete person.
    const { relationship_to_owner = '', aliases = [] } = input
    const change = { display_name, relationship_to_owner, aliases, context_notes: notes }
    subjects.change(existing.id, change)
  })
  world.on('DELETE /api/my-facts/subject/:id', ({ params }) => {
    const { id, is_self } = subjects.get(params.id)
    // Entries without a subject need this person to belong to.
    if (is_self) throw buildValidationError('self_subject_cannot_be_deleted')
    for (const entry of facts.all()) if (entry.subject_id === id) facts.remove(entry.id)
    // Goes through the helper so that the reminders of these dates disappear too.
    for (const entry of dates.all())
      if (entry.subject_id === id) removeImportantDateAndReminder(entry.id)
    subjects.remove(id)
  })
  world.on('POST /api/my-facts/subject/:id/merge', ({ params, json }) => {
    const input =
      json<Record<'target_subject_id' | 'source_revision' | 'target_revision', number>>()
    const removedSubject = subjects.get(params.id)
    const remainingSubject = subjects.get(input.target_subject_id)
    if (removedSubject === remainingSubject) throw buildValidationError('merge_requires_two_people')
    if (removedSubject.is_self) throw buildValidationError('self_subject_cannot_be_merged_away')
    // Both people must be unchanged since the client saw them, because the merge alters one and
    // removes the other.
    throwIfRevisionIsStale(removedSubject, input.source_revision)
    throwIfRevisionIsStale(remainingSubject, input.target_revision)
    // Moves the records before the person is removed, so that none point to a missing ID.
    for (const entry of facts.all())
      if (entry.subject_id === removedSubject.id)
        facts.change(entry.id, { subject_id: remainingSubject.id })
    for (const entry of dates.all())
      if (entry.subject_id === removedSubject.id)
        dates.change(entry.id, { subject_id: remainingSubject.id })
    subjects.remove(removedSubject.id)
    // Keeps the removed names as aliases, so that later entries still find the right person. After
    // merging "Dana W." into Dana Whitfield, "Dana W." leads to the latter. The set drops exact
    // repetitions.
    subjects.change(remainingSubject.id, {
      aliases: [
        ...new Set([
          ...remainingSubject.aliases,
          removedSubject.display_name,
          ...removedSubject.aliases,
        ]),
      ],
    })
  })

  world.on('PATCH /api/my-facts/fact/:id', ({ params, json }) => {
    const input = json<Input>()
    const existing = facts.get(params.id)
    throwIfRevisionIsStale(existing, input.revision)
    // The stored category chooses the rules, not the one in the request.
    if (existing.category === 'relationship') saveRelationship(input, existing)
    else savePersonFact(input, existing)
  })
  world.on('DELETE /api/my-facts/fact/:id', ({ params }) => {
    facts.remove(params.id)
  })
  world.on('PATCH /api/my-facts/date/:id', ({ params, json }) => {
    const input = json<Input>()
    const existing = dates.get(params.id)
    throwIfRevisionIsStale(existing, input.revision)
    saveImportantDate(input, existing)
  })
  world.on('DELETE /api/my-facts/date/:id', ({ params }) => {
    // Looks up the record first, because the reminder's key is built from its numeric ID rather
    // than the text in the path.
    removeImportantDateAndReminder(dates.get(params.id).id)
  })
  world.on('POST /api/my-facts/date/:id/remind', ({ params }) => {
    return { success: true, next_at: activateDateReminder(params.id) }
  })
  // Other features can add records through the same checks as the endpoints.
  return { subjects, addRecord: savePersonDetail }
}

/**
 * One shape for all kinds of entries, so everything is optional. Each save function checks the
 * fields that it needs.
 */
type Input = Partial<{
  kind: string
  subject: string
  relationship: string
  related_to: string
  details: string
  date_type: string
  the_date: string
  label: string
  recurs_annually: boolean
  category: string
  attribute_key: string
  value_type: string
  value: unknown
  revision: number
}>

/**
 * Only builds the error. Callers have to throw it.
 */
const buildValidationError = (code: string) => refuse(422, { error: code })

/** Returns the same day of the previous month, or the last day of that month if it is shorter. */
function getSameDayOfPreviousMonth(day: string): string {
  const [year = 0, month = 0, date = 0] = day.split('-').map(Number)
  // Months count from 0 in Date.UTC, and day 0 is the last day of the month before. For
  // "2024-03-31" this gives 29, so the result is "2024-02-29". In January, the month becomes -1,
  // which Date.UTC turns into December of the previous year.
  const last = new Date(Date.UTC(year, month - 1, 0)).getUTCDate()
  return formatUtcIsoDate(new Date(Date.UTC(year, month - 2, Math.min(date, last))))
}

/**
 * A request without a revision counts as stale as well, and so does a number sent as text.
 */
function throwIfRevisionIsStale(record: { revision: number }, revision: unknown): void {
  if (record.revision !== revision) throw buildValidationError('stale_revision')
}

/**
 * Ignores case and surrounding spaces, but not differences within the name.
 */
const isSameName = (one: string, other: string) =>
  one.trim().toLowerCase() === other.trim().toLowerCase()

function replaceBooleanWithYesNo(value: unknown) {
  if (typeof value !== 'boolean') return value
  return value ? 'Yes' : 'No'
}

/**
 * "Dana W." and "Dana Whitfield" share no name or alias, so they start as two people who can be
 * merged.
 */
const SUBJECTS: Partial<Subject>[] = [
  { display_name: 'Maya Lindqvist', is_self: true },
  { display_name: 'Erik Lindqvist', relationship_to_owner: 'husband', aliases: ['Erik'] },
  { display_name: 'Ada Lindqvist', relationship_to_owner: 'daughter', aliases: ['Ada'] },
  {
    display_name: 'Dana Whitfield',
    relationship_to_owner: 'customer',
    context_notes: 'Owns Whitfield Homes. Prefers text messages.',
  },
  { display_name: 'Dana W.', relationship_to_owner: 'client' },
]

/**
 * Saved in this order by the same functions as requests. The first two name no subject and
 * therefore belong to the user.
 */
const ENTRIES: Input[] = [
  {
    kind: 'date',
    date_type: 'renewal',
    label: 'Insurance for the small van',
    the_date: dateFromNow(40),
  },
  { kind: 'preference', value: 'Short answers before nine in the morning' },
  { kind: 'date', subject: 'Erik', date_type: 'anniversary', the_date: '2011-06-18' },
  { kind: 'fact', subject: 'Erik', attribute_key: 'favorite_food', value: 'Cardamom buns' },
  { kind: 'relationship', subject: 'Ada', relationship: 'daughter', related_to: 'Erik Lindqvist' },
  { kind: 'date', subject: 'Ada', date_type: 'birthday', the_date: '2014-03-09' },
  { kind: 'fact', subject: 'Ada', attribute_key: 'plays', value: 'Football, on Thursdays' },
  { kind: 'fact', subject: 'Dana Whitfield', attribute_key: 'roof', value: '12 Harbor Street' },
  {
    kind: 'fact',
    subject: 'Dana W.',
    attribute_key: 'takes_calls_after_five',
    value: true,
    value_type: 'boolean',
  },
]
