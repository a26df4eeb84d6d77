import type { Action } from '../../../../kit/data/index.ts'
import type { ContentKind, SiteContent } from '../editor/content.ts'
import type { SiteConnection } from '../createSiteConnection.ts'
import type { HostedSite } from '../sites/hostedSites.ts'
import type { SectionForms } from './sectionForms.ts'

export const SECTIONS = [
  { value: 'overview', label: 'Overview' },
  { value: 'pages', label: 'Pages' },
  { value: 'blog', label: 'Articles & calendar' },
  { value: 'events', label: 'Events' },
  { value: 'media', label: 'Media' },
  { value: 'forms', label: 'Form submissions' },
  { value: 'navigation', label: 'Navigation' },
  { value: 'seo', label: 'SEO' },
  { value: 'templates', label: 'Design & templates' },
  { value: 'jobs', label: 'Generated content' },
  { value: 'activity', label: 'Activity' },
] as const
export type SectionKey = (typeof SECTIONS)[number]['value']

export const getSectionLabel = (key: string): string =>
  SECTIONS.find(({ value }) => value === key)?.label ?? key

/** A record that is being edited. It is displayed in place of the sections. */
export type OpenedRecord =
  | {
      section: ContentKind
      /** Null for a new record. */
      id: number | null
      approval?: PendingApproval
      /** Called when a new record was saved. */
      onCreated?: ((made: SiteContent) => void) | undefined
    }
  | {
      section: 'seo'
      /** Kind of the record that the settings belong to. */
      kind: string
      id: number
    }

/**
 * Approval of a scheduled publication. Set if the opened record is only published after the user
 * has approved it.
 */
interface PendingApproval {
  occurrenceId: string | number
  onApproved: () => void
}

/** Props of all sections in the workspace of a hosted website. */
export interface SectionProps {
  site: HostedSite
  connection: SiteConnection
  /**
   * Runs actions that change this site. Buttons are disabled while one is running. In lists, the
   * name of an action contains the row's ID, so that the spinner and the error appear in that row.
   */
  action: Action
  /** Shows a toast that confirms a completed action. */
  toast: (text: string | null) => void
  /** Opens another section of the workspace, and the generated draft with this `jobId` in it. */
  openSection: (section: SectionKey, jobId?: string | number) => void
  openJobId: string | number | null
  openRecord: (record: OpenedRecord) => void
  forms: SectionForms
}
