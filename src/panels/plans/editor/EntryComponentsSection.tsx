/*
 * Lists the components of an entry as cards and turns what the user does with them into changes.
 * Additions, text edits and moves go into a set of unsaved edits that the parent owns, and the
 * parent passes back the resulting list. Removing a stored component sends a request right away
 * instead, as do sending supplies to Shopping and submitting the attach dialog. Which cards are
 * open is remembered here by component id, so it doesn't depend on their order.
 */
import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  HelpTrigger,
  HintText,
  Section,
  useAnnounceNewPosition,
  type MenuEntry,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import { ResourceList } from '../attachments/ResourceList.tsx'
import { componentLabel } from '../componentLabels.ts'
import type { PlanComponent } from '../componentRecords.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { PlanResource } from '../linkedRecords.ts'
import { usePlanShoppingActions } from '../usePlanShoppingActions.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { AddComponentMenu } from './AddComponentMenu.tsx'
import { ComponentAttachDialog } from './ComponentAttachDialog.tsx'
import {
  addComponent,
  changeComponent,
  forgetAddedComponent,
  moveComponent,
  removeComponent,
  type ComponentEdits,
} from './componentEdits.ts'
import { deleteStoredComponent } from './deleteStoredComponent.ts'
import { EntryComponentCard } from './EntryComponentCard.tsx'
import { createBlankPlanComponent, getOwnTextComponent } from './entryComponents.ts'

interface EntryComponentsProps {
  openedPlan: OpenedPlan
  /** The edited entry of the plan, or null for a new one. */
  item: PlanItem | null
  /** The components of the entry, such as recipes, with the unsaved changes applied. */
  components: readonly PlanComponent[]
  /**
   * Already applied to `components`. The parent holds them, and `onChange` must receive the
   * complete new edits, not a part of them.
   */
  edits: ComponentEdits
  onChange: (edits: ComponentEdits) => void
  canAttach: boolean
  links: readonly PlanResource[] | undefined
  toast: ShowToast
}

/**
 * Section of the entry editor for the entry's components, such as recipes or bookings, and its
 * files.
 */
export function EntryComponentsSection(props: EntryComponentsProps) {
  const { openedPlan, item, components, edits, onChange, canAttach, links, toast } = props
  const { plan } = openedPlan
  // Evaluated on mount only: components that were added but not saved start open, and the others
  // start collapsed.
  const [expandedIds, setExpandedIds] = useState<readonly string[]>(() =>
    edits.added.map(({ id }) => id),
  )
  const [isAttaching, setAttaching] = useState(false)
  const action = useActionRunner()
  const announceMove = useAnnounceNewPosition()
  const { sendItemToShopping } = usePlanShoppingActions(openedPlan, toast)
  const pluralLabel = componentLabel(plan, item, { isPlural: true })
  const componentNoun = componentLabel(plan, item).toLowerCase()

  // Changes just the unsaved edits. The new component gets its id before it is saved, so its card
  // can be opened in the same step.
  const addBlankComponent = () => {
    const component = createBlankPlanComponent()
    setExpandedIds([...expandedIds, component.id])
    onChange(addComponent(edits, component))
  }
  const toggleExpanded = (id: string) =>
    setExpandedIds(
      expandedIds.includes(id) ? expandedIds.filter((other) => other !== id) : [...expandedIds, id],
    )
  // For example, moving b up in [a, b, c] passes index 0, and the announcement gets index 0 and
  // length 3. There is no range check here; the menu disables "Move up" on the first card and
  // "Move down" on the last.
  const moveToIndex = (id: string, newIndex: number) => {
    const ids = components.map((component) => component.id)
    onChange(moveComponent(edits, ids, id, newIndex))
    announceMove(newIndex, ids.length)
  }
  /** Stored components are deleted immediately, and all others when the user saves the form. */
  const removeFromEntry = (component: PlanComponent) => {
    // Looks in the saved entry rather than in `components`, because that list also contains
    // additions that exist only in the edits. For a new entry the result is undefined, so the
    // removal goes to the edits.
    const isStored = item?.components.some(({ id }) => id === component.id)
    if (item && isStored) deleteComponentOfItem(item, component)
    else onChange(removeComponent(edits, component.id))
  }
  // The count below includes unsaved additions. With one stored and one added component it is 2,
  // so deleting the stored one leaves the entry's own text alone.
  const deleteComponentOfItem = (storedItem: PlanItem, component: PlanComponent) => {
    // Without any components, the entry's own text would be displayed as one, so remove that, too.
    const ownText = components.length === 1 ? getOwnTextComponent(storedItem) : undefined
    const otherEdits = forgetAddedComponent(edits, component.id)
    // Both changes go into a single call, because a second one based on the same `edits` would
    // overwrite the first.
    onChange(ownText ? removeComponent(otherEdits, ownText.id) : otherEdits)
    // Nothing waits for this request; the runner is also given to the error notices of this
    // section. The id in the action name lets the menu disable "Remove from entry" for this
    // component while others stay available.
    void action.run(`remove ${component.id}`, () =>
      deleteStoredComponent(openedPlan, storedItem, component),
    )
  }

  const getComponentOptions = (component: PlanComponent, index: number): MenuEntry[] => {
    const { id, title } = component
    // Considers saved supplies that belong to this component, not all supplies of the entry.
    const hasSupplies = item?.supplies.some((supply) => supply.component_id === id)
    // The shopping option turns into false unless the entry is saved, has a node_uuid and has
    // supplies for this component. The list may contain such values in place of an option.
    return [
      { label: 'Move up', disabled: index === 0, onSelect: () => moveToIndex(id, index - 1) },
      {
        label: 'Move down',
        disabled: index === components.length - 1,
        onSelect: () => moveToIndex(id, index + 1),
      },
      item !== null &&
        item.node_uuid !== '' &&
        hasSupplies && {
          label: 'Send ingredients to Shopping',
          disabled: action.isBusy(`shopping ${id}`),
          onSelect: () =>
            void action.run(`shopping ${id}`, title, () => sendItemToShopping(item, component)),
        },
      {
        label: 'Remove from entry',
        tone: 'danger',
        disabled: action.isBusy(`remove ${id}`),
        onSelect: () => removeFromEntry(component),
      },
    ]
  }
  // Attaching needs a saved entry, so a new one gets a plain button for blank components instead
  // of the menu, and the dialog also requires `item`.
  return (
    <Section
      title="Links and additional details"
      icon="link"
      hint={components.length === 0 && `Add ${pluralLabel.toLowerCase()}`}
      count={components.length}
      initiallyOpen={edits.added.length > 0}
    >
      <div className="qv-plan-part-heading">
        <h3>{pluralLabel}</h3>
        <HelpTrigger title="About links">
          Add reference material Quorvin can use for this entry.
        </HelpTrigger>
        {item ? (
          <AddComponentMenu
            item={item}
            componentNoun={componentNoun}
            canAttachFiles={canAttach}
            onAdd={addBlankComponent}
            onAttach={() => setAttaching(true)}
          />
        ) : (
          <Button size="small" icon="add" onClick={addBlankComponent}>
            Add new {componentNoun}
          </Button>
        )}
      </div>
      <ErrorNotices actionRunner={action} />
      {!item && canAttach && (
        <HintText>Save this entry before attaching documents or files.</HintText>
      )}
      {components.map((component, index) => (
        <EntryComponentCard
          key={component.id}
          component={component}
          isOpen={expandedIds.includes(component.id)}
          onToggle={() => toggleExpanded(component.id)}
          onChange={(changes) => onChange(changeComponent(edits, component.id, changes))}
          options={getComponentOptions(component, index)}
        />
      ))}
      {Boolean(links?.length) && canAttach && <AttachedFilesAndLinks links={links} />}
      {isAttaching && item && (
        <ComponentAttachDialog
          openedPlan={openedPlan}
          item={item}
          toast={toast}
          onClose={() => setAttaching(false)}
        />
      )}
    </Section>
  )
}

/**
 * The section renders this only if there is at least one link, so the heading doesn't appear above
 * an empty list.
 */
const AttachedFilesAndLinks = ({ links }: Pick<EntryComponentsProps, 'links'>) => (
  <div>
    <div className="qv-plan-part-heading">
      <h3>Attached files and links</h3>
      <HelpTrigger title="Saving attachments">
        Attachments save immediately. Entry text saves with Save.
      </HelpTrigger>
    </div>
    <ResourceList resources={links} />
  </div>
)
