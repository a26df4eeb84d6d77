import { useId, type ReactNode, type Ref } from 'react'
import { joinClassNames } from '../../../kit/ui/joinClassNames.ts'
import { HelpTrigger, IconButton } from '../../../kit/ui/index.ts'
import { useHome } from '../../useHome.ts'
import { useDashboardSelector, type Selector } from '../useDashboardSection.ts'
import { ModuleNote, LineGroups, Tiles } from './moduleParts.tsx'
import { ModuleCardButtons } from './ModuleCardButtons.tsx'
import type { CardData } from './moduleData.ts'
import { RefreshModuleButton } from './RefreshModuleButton.tsx'
import { useModule } from './useModule.ts'
import { useScrollableRows } from './useScrollableRows.ts'
import './modules.css'

interface ModuleCardProps extends Pick<CardData, 'help' | 'settingsLabel' | 'buttons' | 'link'> {
  ref?: Ref<HTMLElement>
  /** Replaces the module's usual title. */
  title?: string | undefined
  /** Control at the end of the card's heading. */
  action?: ReactNode
  /** Content next to the buttons at the bottom of the card. */
  footer?: ReactNode
  className?: string
  children: ReactNode
}

/** Card with a module's heading and buttons. The content between them scrolls. */
export function ModuleCard(props: ModuleCardProps) {
  const module = useModule()
  const {
    ref,
    title = module.title,
    help,
    settingsLabel,
    action,
    children,
    buttons,
    link,
    footer,
    className,
  } = props
  const { configure: openDashboardConfiguration } = useHome()
  const headingId = useId()
  const bodyProps = useScrollableRows()
  return (
    <section
      ref={ref}
      className={joinClassNames('qv-module qv-shape-container', className)}
      // Highlights the tasks of the day, because users should start with them.
      data-leading={module.name === 'daily_tasks' || undefined}
      aria-labelledby={headingId}
    >
      <header>
        {module.icon}
        <h2 id={headingId}>{title}</h2>
        <RefreshModuleButton />
        {help && (
          <HelpTrigger label="About this Dashboard module" title={title}>
            <p>{help}</p>
          </HelpTrigger>
        )}
        {settingsLabel && (
          <IconButton icon="settings" label={settingsLabel} onClick={openDashboardConfiguration} />
        )}
        {action}
      </header>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- lets keyboard users scroll the content */}
      <div {...bodyProps} className="qv-module-body" role="group" aria-labelledby={headingId}>
        {/* `useScrollableRows` needs a single element that contains all rows. */}
        <div>{children}</div>
      </div>
      <ModuleCardButtons buttons={buttons} link={link}>
        {footer}
      </ModuleCardButtons>
    </section>
  )
}

/** Content of a module's card, without the heading and buttons. */
export const CardContent = ({ summary, tiles = [], groups = [], empty }: CardData) => (
  <>
    {summary && (
      <p className="qv-module-summary">
        <span>
          <b>{summary.strong}</b>
          {summary.rest}
        </span>
        {summary.note}
      </p>
    )}
    <Tiles tiles={tiles} />
    <LineGroups groups={groups} />
    {empty && <ModuleNote>{empty}</ModuleNote>}
  </>
)

/**
 * Creates a card component for a module. `select` computes its content from the dashboard's
 * sections.
 */
export const createModuleCardComponent = (select: Selector<CardData>) =>
  function DashboardModuleCard() {
    const { help, settingsLabel, buttons, link, ...content } = useDashboardSelector(select)
    return (
      <ModuleCard help={help} settingsLabel={settingsLabel} buttons={buttons} link={link}>
        <CardContent {...content} />
      </ModuleCard>
    )
  }
