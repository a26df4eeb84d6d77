import { ChevronRight } from 'lucide-react'
import { useId, type ReactNode, type Ref } from 'react'
import { Row } from '../../../kit/ui/index.ts'
import { useDashboardSelector, type Selector } from '../useDashboardSection.ts'
import { useLinkActionFinder } from './linkTargets.ts'
import { getExternalLinkUrl, RowTitle } from './moduleParts.tsx'
import { ModuleCardButtons } from './ModuleCardButtons.tsx'
import type { CardData, RowData } from './moduleData.ts'
import { RefreshModuleButton } from './RefreshModuleButton.tsx'
import { useModule } from './useModule.ts'
import './modules.css'

interface ModuleRowProps extends RowData {
  ref?: Ref<HTMLLIElement>
  /** Controls that are displayed next to the row's refresh button. */
  actions?: ReactNode
  /** Makes the row expandable. Without it, clicking the row opens `target`. */
  expansion?: { isOpen: boolean; onToggle: () => void; content: ReactNode }
}

/** A module as a single row of the compact list. */
export function ModuleRow(props: ModuleRowProps) {
  const { ref, label, detail, urgent, target, actions, expansion } = props
  const { icon } = useModule()
  const findAction = useLinkActionFinder()
  const openTarget = findAction(target)
  // Pages outside the app have no click handler, because the row's title is a link to them.
  const externalUrl = getExternalLinkUrl(target)
  // The arrow means that a click opens something else. Expandable rows only have one if their title
  // is a link.
  const showsArrow = Boolean(externalUrl) || (!expansion && openTarget !== undefined)
  return (
    <Row
      ref={ref}
      className="qv-module-row"
      data-urgent={urgent || undefined}
      startContent={icon}
      title={<RowTitle title={label} externalUrl={externalUrl} />}
      note={detail}
      endContent={showsArrow && <ChevronRight size={16} aria-hidden="true" />}
      actions={
        <>
          {actions}
          <RefreshModuleButton />
        </>
      }
      onOpen={expansion ? expansion.onToggle : openTarget}
      {...(expansion && {
        isExpandable: true,
        isCollapsed: !expansion.isOpen,
        below: expansion.content,
      })}
    />
  )
}

interface ModuleBlockProps extends Pick<CardData, 'buttons'> {
  /** Hides the module's icon and title, because the content has its own. */
  hasOwnTitle?: boolean
  children: ReactNode
}

/** Dashboard module that needs more than one line in the compact list. */
export function ModuleBlock({ buttons, hasOwnTitle = false, children }: ModuleBlockProps) {
  const { icon, title } = useModule()
  const headingId = useId()
  return (
    <li className="qv-module-block" aria-labelledby={hasOwnTitle ? undefined : headingId}>
      {!hasOwnTitle && (
        <header>
          {icon}
          <h2 id={headingId}>{title}</h2>
          <RefreshModuleButton />
        </header>
      )}
      {children}
      <ModuleCardButtons buttons={buttons} />
    </li>
  )
}

/**
 * Creates a row component for a module. `select` computes its content from the dashboard's
 * sections.
 */
export const createModuleRowComponent = (select: Selector<RowData>) =>
  function DashboardModuleRow() {
    return <ModuleRow {...useDashboardSelector(select)} />
  }
