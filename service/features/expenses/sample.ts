/*
 * Defines the sample categories and expenses for three people, with dates relative to today so
 * that the data never looks old. Compact tuples are expanded into expenses by
 * `createSampleExpenses`, which turns a number of days into a date. The category names are shared
 * constants, since other code compares and reuses these exact strings.
 */
import { JOBS, PEOPLE, SUPPLIERS } from '../../company/company.ts'
import { dateFromNow } from '../../company/dates.ts'
import type { Expense, ExpenseCategory } from './expenses.ts'

/**
 * People, jobs and suppliers are picked by position, so reordering those lists would give the
 * sample expenses to others.
 */
const [maya, tom] = PEOPLE
const noor = PEOPLE[5]
const [harborStreet, bakery, oakLane] = JOBS
const [alder, northyard, calder] = SUPPLIERS

/**
 * Receipts read from a file name get this category as well.
 */
export const MATERIALS = 'Materials'
export const VANS = 'Vans & fuel'
const TOOLS = 'Tools'

/**
 * The sample expense categories with their monthly budgets. This month's sample expenses use 84, 85
 * and 101 % of the first three budgets, to show all states of a budget.
 */
export const CATEGORIES: Partial<ExpenseCategory>[] = [
  { name: MATERIALS, color: '#0ea5a4', budget_limit: 7500 },
  { name: VANS, color: '#f59e0b', budget_limit: 800 },
  { name: TOOLS, color: '#ef4444', budget_limit: 500 },
  { name: 'Insurance', color: '#8b5cf6' },
  { name: 'Subcontractors', color: '#3b82f6' },
  { name: 'Software' },
  { name: 'Meals' },
  { name: 'Other' },
]

/** Returns the date some days ago, but never one before this month. */
function getPastDayInThisMonth(daysAgo: number): string {
  // The first eight characters are the year and month with their dashes, so adding “01” gives the
  // first of the month. Dates in this form sort correctly as strings. On the 5th, 8 days ago falls
  // in the previous month, so the result is the 1st.
  const [day, first] = [dateFromNow(-daysAgo), `${dateFromNow(0).slice(0, 8)}01`]
  return day < first ? first : day
}

/**
 * The days count backwards from today, so 0 is today and 3 is three days ago.
 */
type Line = [
  days: number,
  amount: number,
  vendor: string,
  category: string,
  description: string | null,
  more?: Partial<Expense>,
]

/**
 * `more` is spread last, so it can override any field. Expenses of earlier weeks pass their own
 * `getDate`, because the default would move them all to the 1st of this month. They start 31 days
 * back, which is before this month even on the 31st, so they don't count toward this month's
 * budgets.
 */
const createSampleExpenses = (
  user_id: number,
  list: Line[],
  getDate = getPastDayInThisMonth,
): Partial<Expense>[] =>
  list.map(([days, amount, vendor, category, description, more]) => ({
    user_id,
    amount,
    vendor,
    category,
    description,
    transaction_date: getDate(days),
    ...more,
  }))

/**
 * Marks an expense as taken from an e-receipt that the user still has to look at.
 */
const EMAIL: Partial<Expense> = { source: 'e-receipt', needs_review: 1 }
const income: Partial<Expense> = { type: 'income' }
/**
 * Tags an expense with the job's name, which is also what questions about spending on a project
 * search.
 */
const getExpenseFieldsForProject = ({ name }: { name: string }): Partial<Expense> => ({
  project_tag: name,
})

/**
 * The first person's amounts produce the budget percentages: materials add up to 6300 of 7500 (84
 * %), vans to 680 of 800 (85 %) and tools to 505 of 500 (101 %). Changing one of these amounts or
 * categories changes the states that the budgets show.
 */
export const EXPENSES: Partial<Expense>[] = [
  ...createSampleExpenses(maya.id, [
    [0, 88.05, 'Quay Road Fuel', VANS, 'Diesel, small van', EMAIL],
    [
      1,
      2940,
      alder.company,
      MATERIALS,
      '42 bundles of shingles',
      getExpenseFieldsForProject(harborStreet),
    ],
    [1, 49, 'Planroom', 'Software', 'Monthly plan', EMAIL],
    [2, 36.8, 'Harbor Café', 'Meals', 'Lunch with the crew', EMAIL],
    [
      3,
      1610,
      northyard.company,
      MATERIALS,
      'Gutters and brackets',
      getExpenseFieldsForProject(bakery),
    ],
    [4, 91.35, 'Quay Road Fuel', VANS, 'Diesel, large van'],
    [5, 1284, 'Milton Bakery', 'Other', 'Deposit for the gutters', income],
    [6, 389, calder.company, TOOLS, 'Nail gun'],
    [7, 1180.5, alder.company, MATERIALS, 'Underlayment', getExpenseFieldsForProject(harborStreet)],
    [8, 338, 'Foundry Road Garage', VANS, 'Service, large van'],
    [
      9,
      620,
      'Jonathan Reed',
      'Subcontractors',
      'Tarps before the rain',
      getExpenseFieldsForProject(harborStreet),
    ],
    [11, 84.2, 'Quay Road Fuel', VANS, 'Diesel, small van'],
    [12, 1430, 'Pier Mutual', 'Insurance', 'Liability, this quarter'],
    [14, 116, northyard.company, TOOLS, 'Blades and chalk lines'],
    [15, 569.5, calder.company, MATERIALS, 'Slates', getExpenseFieldsForProject(oakLane)],
    [17, 78.4, 'Quay Road Fuel', VANS, 'Diesel, large van'],
    [20, 3570, 'Whitfield Homes', 'Other', 'Deposit for the roof', income],
  ]),
  // Expenses of earlier weeks, for the weekly trend and for the period "All Time".
  ...createSampleExpenses(
    maya.id,
    [31, 38, 45, 52, 59, 66, 73, 80].flatMap((days, index): Line[] => [
      [days, 79.6 + index * 1.35, 'Quay Road Fuel', VANS, 'Diesel'],
      [days + 2, 940 + ((index * 730) % 1900), alder.company, MATERIALS, 'Shingles'],
    ]),
    (days) => dateFromNow(-days),
  ),
  ...createSampleExpenses(tom.id, [
    [
      1,
      61.9,
      'Quay Road Fuel',
      VANS,
      'Diesel on the way to Oak Lane',
      getExpenseFieldsForProject(oakLane),
    ],
    [2, 24.5, northyard.company, TOOLS, 'Drill bits'],
    [3, 18.2, 'Harbor Café', 'Meals', 'Breakfast on site'],
    [5, 40, 'Brightwater Roofing', 'Other', 'Parking refund', income],
    [
      8,
      132.75,
      calder.company,
      MATERIALS,
      'Flashing tape',
      getExpenseFieldsForProject(harborStreet),
    ],
  ]),
  ...createSampleExpenses(noor.id, [
    [2, 212.4, 'Paper & Ink', 'Other', 'Folders and toner'],
    [6, 96, 'Hotel Ribeira', 'Other', 'Trade fair', { currency: 'EUR', source: 'e-receipt' }],
  ]),
]
