/*
 * Turns short picture names into URLs once, when the module is loaded. The glob gathers the image
 * files, heroOf builds the key under which one of them is stored, and the exports keep the
 * resulting strings, so that reading a picture is a plain property lookup. The record is typed by
 * the keys of the welcome texts, which ties the two tables together at compile time. Since only a
 * type is imported, this module doesn't load the texts themselves.
 */
import type { WelcomeTool } from './welcomeContent.ts'

/**
 * Vite expands this call at build time, so the pattern and the options have to be literals. With
 * the query and the default import, each value is the URL of a file instead of a module object.
 * Eager loading makes the values plain strings at once. Without it they would be functions that
 * return promises, and heroOf couldn't be called while the tables below are being built. A new
 * picture is found by its place and the end of its name: heroes/goals-hero.png gets the key
 * ./heroes/goals-hero.png.
 */
const pictures = import.meta.glob<string>('./heroes/*-hero.png', {
  eager: true,
  import: 'default',
  query: '?url',
})

/**
 * The key has to be spelled exactly as the glob writes it, with the leading ./ and the ending, so
 * a change of folder or suffix must be made in both places. For example, 'plans' looks up
 * ./heroes/plans-hero.png. The parameter is any string, so the compiler doesn't notice a
 * misspelled name: the lookup finds nothing and the fallback keeps the result a string instead of
 * undefined. Names are those of files, not of tools, which is why market_import can ask for
 * 'contacts' and both uploads and outputs for 'files'.
 */
const heroOf = (name: string) => pictures[`./heroes/${name}-hero.png`] ?? ''

/** Campaigns have a guide of their own in the place of a welcome. */
export const CAMPAIGN_HERO_IMAGE = heroOf('campaigns')

/** Where the picture of each tool's welcome lies. */
export const TOOL_HERO_IMAGES: Record<WelcomeTool, string> = {
  goals: heroOf('goals'),
  market_leads: heroOf('lead-tracker'),
  market_competitors: heroOf('competitor'),
  market_report: heroOf('market-report'),
  market_import: heroOf('contacts'),
  market_saved_leads: heroOf('lead-tracker'),
  market_saved_competitors: heroOf('competitor'),
  market_saved_reports: heroOf('market-report'),
  market_saved_plans: heroOf('plans'),
  service: heroOf('servicerequests'),
  plans: heroOf('plans'),
  meetings: heroOf('meeting-notes'),
  projects: heroOf('project-manager'),
  leads: heroOf('lead-tracker'),
  expenses: heroOf('expense-tracker'),
  routines: heroOf('routines'),
  market: heroOf('campaigns'),
  newsletters: heroOf('newsletters'),
  websites: heroOf('website-manager'),
  projects_team: heroOf('project-manager'),
  reminders: heroOf('reminder'),
  daily_tasks: heroOf('dailytasks'),
  contacts: heroOf('contacts'),
  time: heroOf('timetracker'),
  commerce: heroOf('commerce-desk'),
  shopping: heroOf('purchasing-shopping'),
  purchasing: heroOf('purchasing-shopping'),
  uploads: heroOf('files'),
  outputs: heroOf('files'),
  finance: heroOf('finance-desk'),
  company_documents: heroOf('company-documents'),
  document_templates: heroOf('company-documents'),
  document_clauses: heroOf('company-documents'),
  document_artwork: heroOf('company-documents'),
  media: heroOf('creative-images'),
  mockups: heroOf('creative-mockups'),
  designs: heroOf('creative-designs'),
  brands: heroOf('creative-brands'),
  templates: heroOf('creative-templates'),
  cad: heroOf('creative-prints'),
}
