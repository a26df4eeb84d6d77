/*
 * Decides which content sections the entry editor shows, based on the type selected in the form
 * and on what the entry already has. Stored components and unsaved edits are combined here once,
 * and both the component list and the supplies receive the result. Attachments appear within the
 * components section if there is one, and otherwise in a section of their own.
 */
import { Section, type ShowToast } from '../../../kit/ui/index.ts'
import { ResourceList } from '../attachments/ResourceList.tsx'
import { findPlanEntryType, type OpenedPlan } from '../useOpenedPlan.ts'
import { AttachToPlanItemButton } from './AttachToPlanItemButton.tsx'
import { applyComponentEdits, type ComponentEdits } from './componentEdits.ts'
import { EntryComponentsSection } from './EntryComponentsSection.tsx'
import type { LatestEntryData } from './getLatestEntryData.ts'
import { PlanEntrySupplies } from './PlanEntrySupplies.tsx'

interface EntryContentProps {
  openedPlan: OpenedPlan
  latestData: LatestEntryData
  /** The type that is selected in the form. */
  typeName: string
  componentEdits: ComponentEdits
  onComponentEditsChange: (edits: ComponentEdits) => void
  toast: ShowToast
}

/**
 * Sections of the editor for what an entry contains: components, such as recipes, attached files and
 * supplies. Those that the entry already has are always displayed, even if its type usually has none.
 */
export function EntryContentSections(props: EntryContentProps) {
  const { openedPlan, latestData, typeName, componentEdits, onComponentEditsChange, toast } = props
  const { item, storedComponents, attachments } = latestData
  const entryType = findPlanEntryType(openedPlan, typeName)
  // Must come before the next check, so that a component that was added but not saved keeps its
  // section visible when the user switches to a type without components.
  const components = applyComponentEdits(storedComponents, componentEdits)
  const hasComponents = entryType.components || components.length > 0
  // A type with shopping_fallback isn't enough for a new entry, because the supplies section below
  // also requires a saved item.
  const canHaveSupplies = entryType.shopping_fallback || (item !== null && item.supplies.length > 0)
  // Missing data counts as unavailable, so the attachment controls stay hidden until the resources
  // have loaded.
  const canAttach = openedPlan.resources.data?.available === true
  return (
    <>
      {hasComponents && (
        <EntryComponentsSection
          openedPlan={openedPlan}
          item={item}
          components={components}
          edits={componentEdits}
          onChange={onComponentEditsChange}
          canAttach={canAttach}
          links={attachments}
          toast={toast}
        />
      )}
      {!hasComponents && item && canAttach && (
        <Section title="Attachments" icon="link" count={attachments?.length}>
          <ResourceList resources={attachments} />
          <AttachToPlanItemButton item={item} />
        </Section>
      )}
      {item && canHaveSupplies && (
        <PlanEntrySupplies openedPlan={openedPlan} item={item} components={components} />
      )}
    </>
  )
}
