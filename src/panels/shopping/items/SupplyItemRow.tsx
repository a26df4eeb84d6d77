import { EmojiText, UiIcon } from '../../../kit/icons/index.ts'
import { Badge, IconButton, NewTabLink, Row } from '../../../kit/ui/index.ts'
import { formatMoney } from '../../../lib/money.ts'
import { formatDate } from '../../../lib/time.ts'
import type { SupplyItemActions } from '../useSupplyItemActions.ts'
import { getPriorityTone, getSupplyStatusDisplay } from '../options.ts'
import { parcelTrackingLink, getProductOrSearchUrl } from '../storeLinks.ts'
import { formatQuantity, type SupplyItem } from '../supplies.ts'

interface SupplyItemRowProps {
  item: SupplyItem
  showsRequester: boolean
  /**
   * Whether the list shows items of every status. If not, the item disappears from it when its
   * status changes.
   */
  showsAllStatuses: boolean
  itemActions: SupplyItemActions
  onEdit: () => void
}

export function SupplyItemRow(props: SupplyItemRowProps) {
  const { item, showsRequester, showsAllStatuses, itemActions, onEdit } = props
  const { next: nextStatus } = getSupplyStatusDisplay(item.status)
  const remark = item.notes || item.description
  return (
    <Row
      className="qv-shopping-item"
      data-qv-record={`supply ${item.id}`}
      startContent={
        <i
          className="qv-shopping-priority"
          data-tone={getPriorityTone(item.priority)}
          title={item.priority}
        />
      }
      title={
        <>
          {item.title} <small>{formatQuantity(item)}</small>
        </>
      }
      note={
        <>
          <SupplyItemDetails item={item} showsRequester={showsRequester} />
          {remark && <em>{remark}</em>}
        </>
      }
      actions={
        <>
          <NewTabLink
            className="qv-icon-action"
            href={getProductOrSearchUrl(item)}
            aria-label={`Shop for ${item.title}`}
            title="Shop Now"
          >
            <UiIcon name="external" />
          </NewTabLink>
          {nextStatus && (
            <IconButton
              icon="check"
              label={nextStatus === 'ordered' ? 'Mark Ordered' : 'Mark Received'}
              busy={itemActions.isAdvancingStatus(item.id)}
              hidesRow={!showsAllStatuses}
              onClick={() => itemActions.advanceStatus(item)}
            />
          )}
          <IconButton icon="edit" label="Edit" data-qv-row-action="" onClick={onEdit} />
          <IconButton
            icon="delete"
            label="Delete"
            data-qv-row-action=""
            busy={itemActions.isDeleting(item.id)}
            onClick={() => itemActions.confirmAndDelete(item)}
          />
        </>
      }
    />
  )
}

function SupplyItemDetails({
  item,
  showsRequester,
}: Pick<SupplyItemRowProps, 'item' | 'showsRequester'>) {
  const { label, tone } = getSupplyStatusDisplay(item.status)
  const isReceived = item.status === 'received'
  const delivery = formatDate(item.expected_delivery.slice(0, 10), { year: false })
  return (
    <span className="qv-shopping-facts">
      <Badge tone={tone}>{label}</Badge>
      {item.plan_name ? (
        <span title={`Linked to plan: ${item.plan_name}`}>
          <EmojiText text={`📋 ${item.plan_name}`} />
        </span>
      ) : (
        item.project_tag && <span>#{item.project_tag}</span>
      )}
      {!isReceived && (item.estimated_cost ?? 0) > 0 && (
        <span>~{formatMoney(item.estimated_cost)}</span>
      )}
      {isReceived && (item.actual_cost ?? 0) > 0 && <span>{formatMoney(item.actual_cost)}</span>}
      {item.vendor_preference && <span>{item.vendor_preference}</span>}
      {showsRequester && item.requester_name && <span>Requested by {item.requester_name}</span>}
      {item.tracking_number && (
        <NewTabLink href={parcelTrackingLink(item.tracking_number)}>
          {item.tracking_number}
        </NewTabLink>
      )}
      {delivery && <span>ETA {delivery}</span>}
    </span>
  )
}
