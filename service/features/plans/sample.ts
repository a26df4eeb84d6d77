/*
 * Provides the plans that the world starts with, and small functions that build their entries. The
 * samples are nested and carry no IDs: addPlanEntries in plans.ts flattens them and fills in IDs,
 * parents and positions. Together, they cover each status and each structure mode, as well as a
 * plan that can't be read, so every way of showing a plan has an example. Dates are computed
 * relative to the current day when the module loads, which keeps upcoming dates in the future and
 * finished plans in the past.
 */
import { PEOPLE } from '../../company/company.ts'
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'
import type { Plan } from './plans.ts'
import type { StoredComponent, StoredEntry } from './storedEntries.ts'

/**
 * Takes the second and third person by their place in the list. Reordering PEOPLE changes who is
 * mentioned in the entries below.
 */
const [, tom, priya] = PEOPLE

/** An entry of a sample plan, with its supplies (`needs`) and child entries (`inside`). */
export interface SampleEntry extends Partial<Omit<StoredEntry, 'supplies'>> {
  /**
   * The one field that each entry has to give. The rest comes from the blank entry that
   * addPlanEntries starts with.
   */
  title: string
  /**
   * The last element ties a supply to a component of the same entry and has to equal its ID, such
   * as "c-soup". Without it, the supply belongs to the entry as a whole. A quantity of null means
   * that no amount is given, and the shopping list then uses 1.
   */
  needs?: [name: string, quantity: number | null, unit: string | null, component?: string][]
  /**
   * For parsePlanEntries, the presence of this list, even an empty one, also marks an entry that
   * can take the tasks that follow.
   */
  inside?: SampleEntry[]
}

/**
 * Only the name is required, as createDefaultPlanFields covers the other fields: a sample without
 * a status is active, and one without a structure mode is a "canonical_v2" tree. Entries are kept
 * apart from the fields of the plan because they are stored in their own map.
 */
type SamplePlan = Partial<Plan> & { name: string; entries?: SampleEntry[] }

/**
 * The input is spread last, so it can replace the defaults. That is how finished tasks get the
 * status "completed".
 */
const createTask = (title: string, input: Partial<SampleEntry> = {}): SampleEntry => ({
  title,
  role: 'task',
  status: 'pending',
  ...input,
})

/**
 * A missing body becomes null, because an undefined one would still overwrite the default when
 * addPlanEntries spreads the sample over the blank entry. The `as const` keeps the kind from
 * widening to any string, which the type of an entry might not accept.
 */
const createSampleSection = (
  title: string,
  role: string,
  childEntries: SampleEntry[],
  body?: string,
) => ({
  title,
  role,
  kind: 'section' as const,
  body: body ?? null,
  inside: childEntries,
})

/**
 * Builds one value of a log in the same form that addMeasuredValue stores: the number as text,
 * with its mode, unit and time. The mode "add" means that the values count up, so the two samples
 * of 2.5 and 3 hours make 5.5 of the 20 hours that the log mentions. Values that are logged later
 * take over the mode of the last one, so it has to be the same for all entries of a log.
 */
const createTrainingEntry = (
  dayOffset: number,
  hours: number,
  participant: string,
): SampleEntry => ({
  title: `Harness training, ${participant}`,
  role: 'log_entry',
  body: `${participant} has practiced on the training roof.`,
  fields: {
    log: {
      mode: 'add',
      value: String(hours),
      unit: 'hours',
      recorded_at: dateTimeFromNow(dayOffset, '15:00'),
    },
  },
})

/**
 * A recipe with a web address is marked as "ready", and one without as "not_applicable". The input
 * comes last, so it could also set another state. The ID has to be unique within its entry,
 * because supplies refer to it.
 */
const createSampleRecipe = (id: string, title: string, input: Partial<StoredComponent> = {}) => ({
  id,
  type: 'recipe',
  title,
  enrichment: { state: input.url ? 'ready' : 'not_applicable' },
  ...input,
})

/** The sample plans, sorted from new to old. */
export const PLANS: SamplePlan[] = [
  {
    name: 'Storm season',
    plan_type: 'project',
    tags: 'yard, safety',
    start_date: dateFromNow(-12),
    end_date: dateFromNow(45),
    instructions: 'Anyone on a roof in high wind needs a second person on the ground.',
    entries: [
      createTask('Tarps and ropes into both vans', { status: 'completed' }),
      createTask('Train the crew on the harness', {
        schedule: { item_date: dateFromNow(5), item_time: '3:00 PM' },
        body: `${tom.preferred_name} brings the harnesses, ${priya.preferred_name} the list.`,
      }),
      createTask('Call list for nights'),
      {
        title: 'Hours of training',
        role: 'log',
        body: 'Our insurer requires 20 hours before January.',
        inside: [createTrainingEntry(-9, 2.5, 'Tom'), createTrainingEntry(-2, 3, 'Priya')],
      },
      createSampleSection(
        'Get the yard ready',
        'task_group',
        [
          createTask('Tie down the timber racks'),
          createTask('Clear the drains', { status: 'completed' }),
          createTask('Move the small trailer inside'),
          {
            title: 'Where to find the keys',
            kind: 'note',
            role: 'note',
            body: 'Yard gate: office, second drawer. Generator: on the hook behind the door.',
          },
        ],
        'Before the first warning',
      ),
      createSampleSection('Food for the long days', 'meal_group', [
        {
          title: 'Soup for eight',
          role: 'meal',
          schedule: { weekday: 'Monday' },
          components: [
            createSampleRecipe('c-soup', 'Lentil soup', {
              overview: 'Stays warm in the big thermos',
              instructions: 'Fry the onions.\nAdd lentils and stock.\nSimmer for 40 minutes.',
            }),
            createSampleRecipe('c-bread', 'Quick bread', {
              url: 'https://recipes.example/quick-bread',
            }),
          ],
          needs: [
            ['Lentils', 2, 'lb', 'c-soup'],
            ['Onions', 4, null, 'c-soup'],
            ['Paper bowls', 24, null],
          ],
        },
        { title: 'Sandwiches', role: 'meal', schedule: { weekday: 'Tuesday' } },
      ]),
    ],
  },
  {
    name: 'Crew barbecue',
    plan_type: 'meal_plan',
    structure_mode: 'legacy',
    tags: 'team',
    start_date: dateFromNow(30),
    full_text: 'Burgers and corn for twelve\nTwo salads\nChairs from the office',
    entries: [
      {
        title: 'Burgers and corn for twelve',
        schedule: { item_time: '1:00 PM' },
        components: [
          createSampleRecipe('r1', 'Burgers', { notes: 'Two without meat' }),
          createSampleRecipe('r2', 'Corn'),
        ],
        needs: [
          ['Minced beef', 5, 'lb', 'r1'],
          ['Corn cobs', 14, null, 'r2'],
        ],
      },
      {
        title: 'Two salads',
        components: [
          createSampleRecipe('r3', 'Potato salad', { url: 'https://recipes.example/potato-salad' }),
        ],
      },
      { title: 'Chairs from the office', notes: 'The folding ones.' },
    ],
  },
  {
    name: 'Winter marketing',
    status: 'draft',
    structure_mode: 'source_only',
    full_text: 'Newsletter before the first snow\nBefore and after pictures of Harbor Street',
  },
  {
    name: 'New hires, first week',
    plan_type: 'training',
    status: 'paused',
    structure_mode: 'canonical_v1',
    full_text: 'Safety briefing\nA day with Tom',
    entries: [
      createSampleSection('Monday', 'activity_group', [
        { title: 'Safety briefing', role: 'activity' },
        { title: 'Boots and harness', role: 'physical_item' },
      ]),
    ],
  },
  {
    name: 'Office move',
    status: 'archived',
    product_state: 'unsupported_schema',
    full_text: 'Boxes, phones, signs',
  },
  {
    name: 'Summer safety week',
    plan_type: 'training',
    status: 'completed',
    end_date: dateFromNow(-120),
    full_text: 'Ladders\nHeat\nFirst aid',
    entries: ['Ladders', 'Heat', 'First aid'].map((title) =>
      createTask(title, { status: 'completed' }),
    ),
  },
  {
    name: 'New van',
    status: 'completed',
    end_date: dateFromNow(-60),
    full_text: 'Compare offers\nLetter the doors',
    entries: [
      createTask('Compare offers', { status: 'completed' }),
      createTask('Letter the doors', { status: 'completed' }),
    ],
  },
]
