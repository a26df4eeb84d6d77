import type { ComponentType, ReactElement } from 'react'
import type { Tone } from '../../../kit/ui/index.ts'
import type { LinkTarget } from './linkTargets.ts'

export interface Module {
  title: string
  icon: ReactElement
  /** Component that shows the module as a row of the dashboard's compact list. */
  Row: ComponentType
  Card: ComponentType
  /** True if the module needs no general refresh button, for example because it has its own. */
  refreshesItself?: true
}

/** Content of a module's row in the compact list. */
export interface RowData {
  label: string
  detail?: string
  urgent?: boolean
  target?: LinkTarget | undefined
}

/** Content of a module's card. A few modules have a card of their own instead. */
export interface CardData {
  /** One-line summary, for example "**3 due or overdue** · 2 due today". */
  summary?: { strong: string; rest: string; note: string }
  tiles?: readonly { label: string; value: string | number }[]
  groups?: readonly LineGroup[]
  /** Text that the card shows if there are no lines in its groups. */
  empty?: string | undefined
  buttons?: readonly CardButton[] | undefined
  help?: string | undefined
  /** Label of the settings button in the heading. */
  settingsLabel?: string | undefined
  /** Link to a page outside the app, below everything else. */
  link?: { label: string; href: string } | undefined
}

export interface LineGroup {
  heading?: string
  lines: readonly Line[]
}

export interface Line {
  id: number | string
  title: string
  /** Colored label in front of a line's detail text. */
  mark?: { text: string; tone: Tone } | undefined
  detail?: string
  target?: LinkTarget | undefined
  /** Progress in percent, from 0 to 100. */
  progress?: number | undefined
}

export interface CardButton {
  label: string
  target: LinkTarget
  quiet?: boolean
}
