import type { HintContent, WelcomeContent } from '../../kit/ui/index.ts'
import contacts from '../../kit/ui/intro/heroes/contacts-hero.png'
import leadTracker from '../../kit/ui/intro/heroes/lead-tracker-hero.png'
import plans from '../../kit/ui/intro/heroes/plans-hero.png'
import competitor from './heroes/competitor-hero.png'
import marketReport from './heroes/market-report-hero.png'

export const HINT: HintContent = {
  tool: 'market-intelligence',
  what: 'Research about customers, competitors and places, with its sources.',
  how: 'Choose what you want to know, name a type of business and an area, and save what’s worth keeping.',
  ask: '“Find property managers near us who look after more than ten buildings.”',
}

export const LEADS_WELCOME: WelcomeContent = {
  tool: 'market_leads',
  picture: leadTracker,
  label: 'Find Leads',
  title: 'Find the businesses you want to work for',
  description:
    'Name a type of business and a place. Quorvin lists who’s there, with addresses, phone numbers and websites.',
  steps: [
    ['Say who and where', 'A trade, a city, a radius on the map.'],
    ['Look through the list', 'Open a business to learn more, and drop those that don’t fit.'],
    ['Keep the good ones', 'Save them to your research, your contacts or the lead tracker.'],
  ],
  examples: ['Property managers in Portland', 'Restaurants within 10 miles that opened this year'],
}

export const COMPETITORS_WELCOME: WelcomeContent = {
  tool: 'market_competitors',
  picture: competitor,
  label: 'Competitors',
  title: 'Know who else your customers call',
  description: 'See who offers the same thing near you, how they’re rated and what they promise.',
  steps: [
    ['Name your trade', 'And where you work.'],
    ['Compare', 'Ratings, services and websites stand side by side.'],
    ['Look closer', 'Ask for a deep dive into those that matter.'],
  ],
}

export const REPORT_WELCOME: WelcomeContent = {
  tool: 'market_report',
  picture: marketReport,
  label: 'Market Report',
  title: 'Get to know a place before you go there',
  description:
    'A report brings together who lives and works in an area, what they spend and who serves them already.',
  steps: [
    ['Choose an area', 'A city, a neighborhood or a ZIP code.'],
    ['Say what you offer', 'The report looks at the place with your business in mind.'],
    ['Read and keep it', 'It stays under All Saved Research, to come back to or to share.'],
  ],
  note: 'Numbers come from public sources and can be a few months old.',
}

export const IMPORT_WELCOME: WelcomeContent = {
  tool: 'market_import',
  picture: contacts,
  label: 'Import',
  title: 'Bring the list you already have',
  description: 'A spreadsheet of businesses or people becomes a list you can research.',
  steps: [
    ['Choose the file', 'A .csv or .txt file with a line for each business.'],
    ['Check the columns', 'Quorvin shows what it recognized. Fix anything that’s wrong.'],
    ['Research it', 'Fill in what’s missing, then save the list.'],
  ],
  note: 'Importing a list doesn’t contact anyone on it.',
}

export const SAVED_LEADS_WELCOME: WelcomeContent = {
  tool: 'market_saved_leads',
  picture: leadTracker,
  label: 'My Research · Leads',
  title: 'Your lead lists live here',
  description: 'Each search you save keeps its businesses, notes and people in one list.',
  steps: [
    ['Search', 'Look for businesses under Find Leads.'],
    ['Save', 'Save the results as a list with a name.'],
    ['Come back', 'Refresh a list, export it or turn its people into contacts.'],
  ],
}

export const SAVED_COMPETITORS_WELCOME: WelcomeContent = {
  tool: 'market_saved_competitors',
  picture: competitor,
  label: 'My Research · Competitors',
  title: 'Keep an eye on the competition',
  description: 'Saved competitor searches stay here, so you can see what has changed.',
  steps: [
    ['Search', 'Look around under Competitors.'],
    ['Save', 'Keep the ones worth watching.'],
    ['Compare again', 'Refresh the list before you change a price or a promise.'],
  ],
}

export const SAVED_REPORTS_WELCOME: WelcomeContent = {
  tool: 'market_saved_reports',
  picture: marketReport,
  label: 'My Research · Market Reports',
  title: 'Every place you’ve looked into',
  description: 'Finished market reports are kept here, ready to be read, shared and compared.',
  steps: [
    ['Create a report', 'Choose an area under Market Report.'],
    ['Read it', 'Start with the summary, then go into the numbers.'],
    ['Use it', 'Ask Quorvin to build a plan or a campaign on it.'],
  ],
}

export const SAVED_PLANS_WELCOME: WelcomeContent = {
  tool: 'market_saved_plans',
  picture: plans,
  label: 'My Research · Business Plans',
  title: 'Plans based on your research',
  description: 'Business plans that Quorvin writes from your market research are kept here.',
  steps: [
    ['Research first', 'A market report gives the plan its facts.'],
    ['Ask for a plan', 'Tell Quorvin what you want to start or to grow.'],
    ['Work with it', 'Read it here, share it, and ask for changes in the chat.'],
  ],
}
