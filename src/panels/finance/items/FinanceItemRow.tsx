/*
 * Renders one finance item as a row, with its provider and times, any unpaid amount, its details
 * and its buttons. The row builds all buttons as one flat list and hands it to a component that
 * decides how many stay visible on phones. Nothing here keeps finance data in state: clicks go to
 * the parent through `onAsk` and `onResolve`. Wide screens and phones get the same facts, but in
 * different places.
 */
import type { ReactElement } from 'react'
import {
  Badge,
  Button,
  DetailList,
  HintText,
  NewTabLink,
  Row,
  Section,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { isWebAddress } from '../../../lib/urls.ts'
import { getInvoiceDueAmount } from '../amounts.ts'
import {
  formatFinanceTime,
  formatCurrencyAmount,
  formatObservedAt,
  getFinanceItemDetails,
} from '../format.ts'
import { financeItemPrompts } from '../prompts.ts'
import { hasFinanceItemProblem, type FinanceItem } from '../finance.ts'

interface FinanceItemRowProps {
  item: FinanceItem
  timeZone: string
  /**
   * Only affects "Mark resolved". The questions and the provider link stay usable in the meantime.
   */
  busy: boolean
  onAsk: (text: string) => void
  onResolve: (item: FinanceItem) => void
}

export function FinanceItemRow({ item, timeZone, busy, onAsk, onResolve }: FinanceItemRowProps) {
  const isPhone = useIsPhone()
  // Items without an unpaid invoice amount, such as received payments, show nothing at the end of
  // the row.
  const amount = getInvoiceDueAmount(item)
  const due = formatFinanceTime(item.due_at, timeZone)
  const observed = formatObservedAt(item.observed_at, timeZone)
  // Entries can be empty or false. They are filtered out before the note is joined, so a missing
  // due date leaves no stray separator.
  const times = [due && `Due ${due}`, !isPhone && observed]
  // The order matters on phones, where only the first two buttons stay visible. An overdue invoice
  // has at least three questions, so its third question, the link and "Mark resolved" are
  // collapsed there. The elements need unique keys because they are rendered as an array.
  const actionButtons = [
    ...financeItemPrompts(item).map(({ label, prompt }, index) => (
      <Button
        key={label}
        size="small"
        tone={isPhone || index === 0 ? 'secondary' : 'quiet'}
        onClick={() => onAsk(prompt)}
      >
        {label}
      </Button>
    )),
    ...(isWebAddress(item.provider_url)
      ? [
          <NewTabLink
            key="open"
            className="qv-button qv-shape-button"
            data-tone={isPhone ? 'secondary' : 'quiet'}
            data-size="small"
            href={item.provider_url}
          >
            Open in provider
          </NewTabLink>,
        ]
      : []),
    <Button
      key="resolve"
      size="small"
      tone="quiet"
      busy={busy}
      hidesRow
      onClick={() => onResolve(item)}
    >
      Mark resolved
    </Button>,
  ]

  return (
    <Row
      className="qv-finance-item"
      title={
        <>
          {item.title}{' '}
          {hasFinanceItemProblem(item) && (
            <Badge tone="warning">{titleCaseKey(item.item_state)}</Badge>
          )}
        </>
      }
      note={
        <>
          {[titleCaseKey(item.provider), ...times].filter(Boolean).join(' · ')}
          {item.reason && <span className="qv-finance-reason">{item.reason}</span>}
        </>
      }
      endContent={amount && <strong>{formatCurrencyAmount(amount)}</strong>}
      below={
        <>
          <FinanceItemDetails item={item} observed={observed} />
          <FinanceItemActions buttons={actionButtons} />
        </>
      }
    />
  )
}

/**
 * Explains the "Expense proposal" question of received payments. The phone version below states
 * the same approval rule in fewer words, so a change to that rule belongs in both.
 */
const EXPENSE_HINT =
  'Expense proposal rereads the exact payment, applies your saved amount, fee, date, category, and project preferences, and checks duplicates. Nothing is recorded until an authorized admin approves the frozen proposal.'
const PHONE_EXPENSE_HINT =
  'Expense proposals check the exact payment, your preferences, and duplicates. Nothing is recorded until an authorized admin approves the frozen proposal.'

interface FinanceItemDetailsProps {
  item: FinanceItem
  /** Says when the item's data was read. Empty if this is unknown. */
  observed: string
}

function FinanceItemDetails({ item, observed }: FinanceItemDetailsProps) {
  const isPhone = useIsPhone()
  const facts = getFinanceItemDetails(item.summary)
  const isPayment = item.item_kind === 'payment_received'
  // On wide screens, the row displays it above the details.
  const showsObserved = isPhone && observed !== ''
  // Avoids a section that has a title but no content. A received payment has at least its hint,
  // and on phones a known observation time is enough to show the section.
  if (facts.length === 0 && !item.remediation && !isPayment && !showsObserved) return null
  return (
    <Section
      title="Details"
      collapsible="phone"
      isCollapsedOnPhone
      hidesTitleFromAssistant
      className="qv-section-quiet"
    >
      {showsObserved && <HintText>{observed}</HintText>}
      {item.remediation && (
        <p className="qv-finance-remedy qv-shape-container">{item.remediation}</p>
      )}
      {isPhone ? (
        <DetailList details={facts} />
      ) : (
        <HintText>{facts.map(([name, value]) => `${name}: ${value}`).join(' · ')}</HintText>
      )}
      {isPayment && <HintText>{isPhone ? PHONE_EXPENSE_HINT : EXPENSE_HINT}</HintText>}
    </Section>
  )
}

/** On phones, all but the first two buttons are collapsed. */
function FinanceItemActions({ buttons }: { buttons: ReactElement[] }) {
  const isPhone = useIsPhone()
  if (!isPhone) return <div className="qv-finance-actions">{buttons}</div>
  // For five buttons, two stay visible and the title is "More actions (3)". There are at least two
  // buttons, because each item has a question and "Mark resolved". If there are exactly two, the
  // second section is left out.
  const [firstButtons, moreButtons] = [buttons.slice(0, 2), buttons.slice(2)]
  return (
    <>
      <div className="qv-finance-actions" data-pair="">
        {firstButtons}
      </div>
      {moreButtons.length > 0 && (
        <Section
          title={`More actions (${moreButtons.length})`}
          hidesTitleFromAssistant
          className="qv-section-quiet"
        >
          <div className="qv-finance-actions">{moreButtons}</div>
        </Section>
      )}
    </>
  )
}
