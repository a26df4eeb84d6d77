import { memo } from 'react'
import { useActionRunner, useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  IconButton,
  LoadMoreAtListEnd,
  Menu,
  SortHandle,
  SortableSiblings,
  Spinner,
  useSortableRecord,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { ResourceList } from '../attachments/ResourceList.tsx'
import { getAttachTargetForPlanEntry } from '../attachments/requests.ts'
import { componentLabelForPlanType } from '../componentLabels.ts'
import { formatEntrySchedule } from '../dates.ts'
import type { PlanItem } from '../entryRecords.ts'
import { useCardContext } from './context.ts'
import './cards.css'

/** Lists the entries of a legacy plan, which has no sections or nested entries. */
export function FlatPlanEntryList({ items }: { items: readonly PlanItem[] }) {
  const renderedItems = useIncrementallyRenderedList(items, 'entries')
  return (
    <SortableSiblings ids={renderedItems.items.map(({ id }) => id)}>
      <ul className="qv-plan-level" aria-label="Entries">
        {renderedItems.items.map((item) => (
          <EntryCard key={item.id} item={item} />
        ))}
      </ul>
      <LoadMoreAtListEnd list={renderedItems} />
    </SortableSiblings>
  )
}

const EntryCard = memo(function EntryCard({ item }: { item: PlanItem }) {
  const { actions, planType, isEditable, canAttach, resources } = useCardContext()
  const { id, title, components, supplies } = item
  const dragState = useSortableRecord(id, { name: title, disabled: !isEditable })
  const actionRunner = useActionRunner()
  const getComponentNoun = (isPlural = false) =>
    componentLabelForPlanType(planType, isPlural).toLowerCase()
  const isSendingToShopping = actionRunner.isBusy('shopping')
  const counts = [
    components.length > 0 && `${components.length} ${getComponentNoun(components.length > 1)}`,
    supplies.length > 0 && formatCountWithNoun(supplies.length, 'supply', 'supplies'),
  ].filter(Boolean)
  const schedule = formatEntrySchedule(item)
  return (
    <li
      {...dragState.itemProps}
      data-qv-record={`plan entry ${id}`}
      className="qv-plan-node qv-plan-flat"
    >
      <div className="qv-plan-node-row">
        {isEditable && (
          <span className="qv-plan-lead">
            <SortHandle
              sorted={dragState}
              label={`Drag ${title} to reorder`}
              title="Drag to reorder"
            />
          </span>
        )}
        <div className="qv-plan-node-copy">
          <div className="qv-plan-node-title">
            <span>{title}</span>
            {counts.length > 0 && <small>{counts.join(' · ')}</small>}
          </div>
          {schedule && <p className="qv-plan-when">{schedule}</p>}
          <IngredientFetchStatus
            item={item}
            isFetching={actionRunner.isBusy('fetch')}
            onFetch={() => void actionRunner.run('fetch', () => actions.fetchItemIngredients(item))}
          />
        </div>
        {isEditable && (
          <span className="qv-plan-tools" role="group" aria-label={`Actions for ${title}`}>
            <IconButton
              icon="edit"
              label={`Edit ${title}`}
              title="Edit"
              onClick={() => actions.editItem(item)}
            />
            <Menu
              label={`More options for ${title}`}
              items={[
                {
                  label: `Attach ${getComponentNoun()}`,
                  onSelect: () => actions.attachComponentToItem(item),
                },
                supplies.length > 0 && {
                  label: isSendingToShopping ? 'Sending…' : 'Send to shopping list',
                  disabled: isSendingToShopping,
                  onSelect: () =>
                    void actionRunner.run('shopping', title, () =>
                      actions.sendItemToShopping(item),
                    ),
                },
                {
                  label: 'Generate document',
                  disabled: actionRunner.isBusy('document'),
                  onSelect: () =>
                    void actionRunner.run('document', () => actions.createItemDocument(item)),
                },
                canAttach && {
                  label: 'Attach file / link',
                  onSelect: () => actions.attachFileOrLink(getAttachTargetForPlanEntry(item)),
                },
              ]}
            />
          </span>
        )}
      </div>
      <ErrorNotices actionRunner={actionRunner} />
      <ResourceList resources={resources[`item:${id}`]} />
    </li>
  )
})

interface FetchingProps {
  item: PlanItem
  isFetching: boolean
  onFetch: () => void
}

/**
 * Shows whether the service has read the ingredients from the recipe URL of an entry, with a button
 * to start or retry it.
 */
function IngredientFetchStatus({ item, isFetching, onFetch }: FetchingProps) {
  const { enrichment_state: state, last_enrichment_error: error } = item
  if (isFetching || state === 'in_progress')
    return (
      <p className="qv-plan-when" role="status">
        <Spinner /> {isFetching ? 'fetching…' : 'fetching ingredients…'}
      </p>
    )
  const hasFailed = state === 'failed'
  if (!hasFailed && state !== 'ready_to_fetch') return null
  const errorText = error ? `Last attempt: ${error}` : 'Last fetch failed — click to retry'
  return (
    <Button
      className="qv-plan-fetch"
      tone="quiet"
      size="small"
      title={hasFailed ? errorText : "Fetch ingredients from this item's recipe URL"}
      onClick={onFetch}
    >
      {hasFailed ? 'couldn’t parse — try again' : 'fetch ingredients'}
    </Button>
  )
}
