import { use, useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  HelpTrigger,
  HintText,
  Menu,
  Section,
  useAnnounceNewPosition,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import { AttachmentsContext } from '../attachments/PlanAttachmentsProvider.tsx'
import { getAttachTargetForPlanEntry } from '../attachments/requests.ts'
import { ResourceList } from '../attachments/ResourceList.tsx'
import { componentLabel } from '../componentLabels.ts'
import type { PlanComponent, PlanItem, PlanResource } from '../records.ts'
import { usePlanShoppingActions } from '../usePlanShoppingActions.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders } from '../changes/getEntryRequestBuilders.ts'
import { ComponentAttachDialog } from './ComponentAttachDialog.tsx'
import type { ComponentEdits } from './componentEdits.ts'
import { EntryComponentCard } from './EntryComponentCard.tsx'
import { createBlankPlanComponent, getEntryComponents } from './entryComponents.ts'

interface EntryComponentsProps {
  openedPlan: OpenedPlan
  /** The edited entry of the plan, or null for a new one. */
  item: PlanItem | null
  /** The components of the entry, such as recipes, with the unsaved changes applied. */
  components: readonly PlanComponent[]
  edits: ComponentEdits
  onChange: (part: Partial<ComponentEdits>) => void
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
  const { plan, entries, sendChange } = openedPlan
  const [expandedIds, setExpandedIds] = useState<readonly string[]>(() =>
    edits.added.map(({ id }) => id),
  )
  const [isAttaching, setAttaching] = useState(false)
  const attachments = use(AttachmentsContext)
  const action = useActionRunner()
  const announceMove = useAnnounceNewPosition()
  const shoppingActions = usePlanShoppingActions(openedPlan, toast)
  const [label, labels] = [componentLabel(plan, item), componentLabel(plan, item, true)]
  const name = label.toLowerCase()

  const addComponent = () => {
    const component = createBlankPlanComponent()
    setExpandedIds([...expandedIds, component.id])
    onChange({ added: [...edits.added, component] })
  }
  const changeEntryComponent = (id: string, changes: Partial<PlanComponent>) =>
    onChange({ changes: { ...edits.changes, [id]: { ...edits.changes[id], ...changes } } })
  const moveComponent = (id: string, offset: number) => {
    const ids = components.map((component) => component.id)
    const index = ids.indexOf(id)
    onChange({ order: ids.toSpliced(index, 1).toSpliced(index + offset, 0, id) })
    announceMove(index + offset, ids.length)
  }
  const removeEntryComponent = (id: string) => {
    const added = edits.added.filter((component) => component.id !== id)
    const isStored = item?.components.some((component) => component.id === id)
    if (!item || !isStored) return onChange({ added, removed: [...edits.removed, id] })
    // If an entry has no components, its own text is displayed as a component. So when the user
    // removes the last component, also remove this text. Otherwise, it would appear instead.
    const ownTextComponents =
      components.length === 1 ? getEntryComponents({ ...item, components: [] }, null) : []
    const ownTextIds = ownTextComponents.map((component) => component.id)
    onChange({ added, removed: [...edits.removed, ...ownTextIds] })
    void deleteStoredComponent(item, id)
  }
  /** Deletes a component immediately, without waiting until the user saves the entry. */
  const deleteStoredComponent = (storedItem: PlanItem, id: string) =>
    action.run(`remove ${id}`, () =>
      entries.changeOptimistically(
        () =>
          sendChange({
            retryKey: ['remove component', storedItem.id, id],
            buildRequest: getEntryRequestBuilders(plan, storedItem).removeComponent(storedItem, id),
            errorMessage: 'Failed to delete recipe.',
          }),
        (shown) => ({
          ...shown,
          items: shown.items.map((other) =>
            other.id === storedItem.id
              ? {
                  ...other,
                  components: other.components.filter((component) => component.id !== id),
                }
              : other,
          ),
        }),
        components.find((component) => component.id === id)?.title,
      ),
    )
  const hasComponentSupplies = (componentId: string) =>
    item?.supplies.some((supply) => supply.component_id === componentId) ?? false
  return (
    <Section
      title="Links and additional details"
      icon="link"
      hint={components.length === 0 && `Add ${labels.toLowerCase()}`}
      count={components.length}
      initiallyOpen={edits.added.length > 0}
    >
      <div className="qv-plan-part-heading">
        <h3>{labels}</h3>
        <HelpTrigger title="About links">
          Add reference material Quorvin can use for this entry.
        </HelpTrigger>
        {item ? (
          <Menu
            label={`Add a ${name}`}
            trigger={(trigger) => (
              <Button {...trigger} size="small" icon="add" data-panel-field="addRecipeAction">
                Add
              </Button>
            )}
            items={[
              { label: `Add new ${name}`, onSelect: addComponent },
              { label: `Attach ${name} from URL`, onSelect: () => setAttaching(true) },
              { label: `Add from existing ${name}s`, onSelect: () => setAttaching(true) },
              canAttach && {
                label: 'Attach document or file',
                onSelect: () => attachments?.attach(getAttachTargetForPlanEntry(item)),
              },
            ]}
          />
        ) : (
          <Button size="small" icon="add" onClick={addComponent}>
            Add new {name}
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
          onToggle={() =>
            setExpandedIds(
              expandedIds.includes(component.id)
                ? expandedIds.filter((id) => id !== component.id)
                : [...expandedIds, component.id],
            )
          }
          onChange={(part) => changeEntryComponent(component.id, part)}
          options={[
            {
              label: 'Move up',
              disabled: index === 0,
              onSelect: () => moveComponent(component.id, -1),
            },
            {
              label: 'Move down',
              disabled: index === components.length - 1,
              onSelect: () => moveComponent(component.id, 1),
            },
            Boolean(item?.node_uuid) &&
              hasComponentSupplies(component.id) && {
                label: 'Send ingredients to Shopping',
                disabled: action.isBusy(`shopping ${component.id}`),
                onSelect: () =>
                  void action.run(
                    `shopping ${component.id}`,
                    component.title,
                    () => item && shoppingActions.sendItemToShopping(item, component),
                  ),
              },
            {
              label: 'Remove from entry',
              tone: 'danger',
              disabled: action.isBusy(`remove ${component.id}`),
              onSelect: () => removeEntryComponent(component.id),
            },
          ]}
        />
      ))}
      {Boolean(links?.length) && canAttach && (
        <div>
          <div className="qv-plan-part-heading">
            <h3>Attached files and links</h3>
            <HelpTrigger title="Saving attachments">
              Attachments save immediately. Entry text saves with Save.
            </HelpTrigger>
          </div>
          <ResourceList resources={links} />
        </div>
      )}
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
