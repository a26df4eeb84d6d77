/*
 * Holds the texts and pictures that introduce the tools of this panel: one short hint, and a
 * welcome for each kind of search, for the import and for each kind of saved research. These are
 * plain constants without logic, whose shape is checked by the types from the UI kit. Every
 * welcome has three steps, each a pair of a short heading and a sentence. Some sentences name
 * other parts of the panel by their label, so renaming a label means searching these texts too.
 */
import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import contacts from '../../kit/ui/intro/heroes/contacts-hero.png'
import leadTracker from '../../kit/ui/intro/heroes/lead-tracker-hero.png'
import plans from '../../kit/ui/intro/heroes/plans-hero.png'
import competitor from './heroes/competitor-hero.png'
import marketReport from './heroes/market-report-hero.png'

/**
 * The `tool` key here has a hyphen, while those of the welcomes have underscores, so neither can
 * be used in place of the other. `ask` contains its own quotation marks, unlike the `examples`
 * below.
 */
export const HINT: HintContent = {
  tool: 'market-intelligence',
  what: 'Research on customers, competitors, and places, with sources.',
  how: 'Choose what to research, enter a type of business and an area, and save the results you want to keep.',
  ask: '“Find property managers near us with more than 10 buildings.”',
}

/**
 * The only welcome with `examples`. They are written without quotation marks.
 */
export const LEADS_WELCOME: WelcomeContent = {
  tool: 'market_leads',
  picture: leadTracker,
  label: 'Find Leads',
  title: 'Find the businesses you want to work for',
  description:
    'Enter a type of business and a location to get a list with addresses, phone numbers, and websites.',
  steps: [
    ['Start a search', 'Enter a trade and a city, or set a radius on the map.'],
    ['Review the list', 'Open a business to learn more, and uncheck any that aren’t a good fit.'],
    ['Keep the good ones', 'Save them to your research, contacts, or lead tracker.'],
  ],
  examples: ['Property managers in Portland', 'Restaurants within 10 miles that opened this year'],
}

/**
 * Has neither `note` nor `examples`; both are optional in a welcome.
 */
export const COMPETITORS_WELCOME: WelcomeContent = {
  tool: 'market_competitors',
  picture: competitor,
  label: 'Competitors',
  title: 'Know who else your customers call',
  description: 'See who offers the same services nearby, how they’re rated, and what they promise.',
  steps: [
    ['Say what you do', 'Then add your location.'],
    ['Compare', 'See ratings, services, and websites side by side.'],
    ['Look closer', 'Ask for a deep dive on the ones that matter.'],
  ],
}

/**
 * The last step mentions All Saved Research, which the completion screen of the CSV import also
 * names. Keep the two the same.
 */
export const REPORT_WELCOME: WelcomeContent = {
  tool: 'market_report',
  picture: marketReport,
  label: 'Market Report',
  title: 'Know the area before you expand',
  description:
    'See who lives and works in an area, what they spend, and who already serves them, all in one report.',
  steps: [
    ['Choose an area', 'A city, neighborhood, or ZIP code.'],
    ['Say what you offer', 'The report looks at the area with your business in mind.'],
    ['Read it anytime', 'Your report stays in All Saved Research, ready to reopen or share.'],
  ],
  note: 'Data comes from public sources and may be a few months old.',
}

/**
 * `BusinessCsvImport` shows this until a file is selected or an error occurs. The file types in
 * the first step repeat the `accept` list of its file button, so a new type must be added in both
 * places. The second step refers to the mapping screen, where the detected columns are already
 * filled in.
 */
export const IMPORT_WELCOME: WelcomeContent = {
  tool: 'market_import',
  picture: contacts,
  label: 'Import',
  title: 'Import a list you already have',
  description: 'Turn a spreadsheet of businesses or people into a list you can research.',
  steps: [
    ['Choose the file', 'Use a .csv or .txt file with one business per line.'],
    ['Check the columns', 'See what Quorvin recognized, and fix anything that’s wrong.'],
    ['Research it', 'Fill in any missing details, then save the list.'],
  ],
  note: 'Importing a list won’t contact anyone on it.',
}

/**
 * The first step sends the user to Find Leads, which is the `label` of `LEADS_WELCOME`. The
 * picture is the same as there too, so that a search and its saved results look related.
 */
export const SAVED_LEADS_WELCOME: WelcomeContent = {
  tool: 'market_saved_leads',
  picture: leadTracker,
  label: 'My Research · Leads',
  title: 'Your lead lists live here',
  description: 'Each saved search keeps its businesses, notes, and people in one list.',
  steps: [
    ['Search', 'Search for businesses under Find Leads.'],
    ['Save', 'Save your results as a list. You can rename it later.'],
    ['Come back', 'Refresh a list, export it, or turn its people into contacts.'],
  ],
}

/**
 * Shares its picture with `COMPETITORS_WELCOME` and refers to that welcome's `label` in the first
 * step.
 */
export const SAVED_COMPETITORS_WELCOME: WelcomeContent = {
  tool: 'market_saved_competitors',
  picture: competitor,
  label: 'My Research · Competitors',
  title: 'Keep an eye on the competition',
  description: 'Your saved competitor searches appear here, so you can see what’s changed.',
  steps: [
    ['Search', 'Search your area under Competitors.'],
    ['Save', 'Keep the ones worth watching.'],
    ['Compare again', 'Refresh the list before you change your prices or offers.'],
  ],
}

/**
 * The first step uses the singular "Market Report", as in the `label` of `REPORT_WELCOME`, while
 * the label here is plural.
 */
export const SAVED_REPORTS_WELCOME: WelcomeContent = {
  tool: 'market_saved_reports',
  picture: marketReport,
  label: 'My Research · Market Reports',
  title: 'Every area you’ve researched',
  description: 'Your finished market reports appear here, ready to read, share, and compare.',
  steps: [
    ['Create a report', 'Choose an area under Market Report.'],
    ['Read it', 'Start with the summary, then dig into the numbers.'],
    ['Use it', 'Ask Quorvin to build a plan or campaign based on it.'],
  ],
}

/**
 * Unlike the other welcomes for saved research, this one has no matching search welcome: the steps
 * lead from a market report to a request in the chat.
 */
export const SAVED_PLANS_WELCOME: WelcomeContent = {
  tool: 'market_saved_plans',
  picture: plans,
  label: 'My Research · Business Plans',
  title: 'Plans based on your research',
  description: 'Business plans Quorvin writes from your market research appear here.',
  steps: [
    ['Research first', 'Get the facts from a market report.'],
    ['Ask for a plan', 'Tell Quorvin what you want to start or grow.'],
    ['Refine it', 'Read it here, share it, and ask for changes in the chat.'],
  ],
}
