import type { ComponentType } from 'react'
import type { PanelId } from '../../lib/panels.ts'
import type { AppFacts, WidthKey } from './appFacts.ts'
import type { OwnHost } from './panelHost.ts'
import type { TargetOf } from './targets.ts'

/**
 * Checks the types of a panel's definition, and returns it with the general type that the app uses
 * for all panels.
 */
export function definePanel<
  Id extends PanelId,
  Props extends PanelProps = PanelProps,
  SelectedFacts extends object = object,
>(definition: PanelDefinition<Id, Props, SelectedFacts>): RegisteredPanel {
  return definition as unknown as RegisteredPanel
}

export interface PanelDefinition<
  Id extends PanelId = PanelId,
  Props extends PanelProps = PanelProps,
  SelectedFacts extends object = object,
> {
  id: Id
  /**
   * Loads the panel's chunk, which has the panel as its default export:
   * `() => import('./PlansPanel.tsx')`.
   */
  load: () => Promise<{ default: ComponentType<Props> }>
  /**
   * Names that open this panel, for example in links. If a name also selects something, such as a
   * record, add a function to `app/panels/dashboardNames.ts`, `assistantNames.ts` or
   * `panelsFromUrl.ts`.
   */
  names?: PanelNames
  /** Whether the panel takes up most of the page until the user resizes it. */
  wide?: true
  /** What the panel shows if it is opened without a target. */
  defaultTarget?: TargetOf<Id>
  /** A required part of the target. The panel only renders if it is set. */
  requiredTargetKey?: keyof TargetOf<Id> & string
  /** Parts of the target that are kept when the panel closes, such as the selected tab. */
  keptTargets?: readonly (keyof TargetOf<Id> & string)[]
  /**
   * Selects the app data that the panel needs. The panel re-renders when it changes, so select as
   * little as possible.
   */
  selectAppFacts?: (appFacts: AppFacts) => SelectedFacts
  /** The panel's own props, in addition to those of all panels. */
  props?: (
    host: OwnHost<Id>,
    target: TargetOf<Id>,
    appFacts: SelectedFacts,
  ) => Omit<Props, keyof PanelProps>
  /** Ids of the displayed record, for the assistant. The panel is remounted when they change. */
  getSelectedIds?: (target: TargetOf<Id>) => Record<string, unknown>
  /**
   * Question that the user is asked before the panel closes or navigates away with unsaved changes
   * in a `useForm` or `useUnsavedWorkTracker`, such as "Discard unsaved Goal changes?".
   */
  leaveQuestion?: string
  /**
   * Key under which the panel's width is stored. Defaults to the panel's id. The open panel can
   * change it with `host.updatePanelNotes`.
   */
  widthKey?: WidthKey
}

/**
 * Names that open the panel without a specific target, such as a record. Each property has one name
 * or several.
 */
export interface PanelNames {
  /** Names with which the assistant opens the panel, such as "expenses". */
  assistant?: string | readonly string[]
  /**
   * Names of the panel in links from the dashboard and from chat messages: `host.linkTo('budget')`.
   */
  dashboard?: string | readonly string[]
  /** Names of URL parameters that open the panel: "openBudget" for `?openBudget=1`. */
  address?: string | readonly string[]
}

/** Props of all panels. */
export interface PanelProps {
  isOpen: boolean
  onClose: () => void
  /** Whether the panel is displayed in a slide panel. Otherwise, it renders its own dialog. */
  inPanel?: boolean
  /** Label of the panel's back link, which names where it was opened from. */
  backLabel?: string | undefined
  onBack?: (() => void) | undefined
}

/**
 * A `PanelDefinition` with general types, so that the app can handle all panels in the same way.
 */
export interface RegisteredPanel {
  id: PanelId
  load: () => Promise<{ default: ComponentType<PanelProps> }>
  names?: PanelNames
  wide?: true
  defaultTarget?: object
  requiredTargetKey?: string
  keptTargets?: readonly string[]
  selectAppFacts?: (appFacts: AppFacts) => object
  props?: (host: OwnHost, target: object, appFacts: object) => object
  getSelectedIds?: (target: object) => Record<string, unknown>
  leaveQuestion?: string
  widthKey?: WidthKey
}
