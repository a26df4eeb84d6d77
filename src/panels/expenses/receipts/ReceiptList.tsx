import { ScanLine } from 'lucide-react'
import type { Ref } from 'react'
import type { Action, usePagedList } from '../../../kit/data/index.ts'
import {
  Button,
  HelpPopover,
  HintText,
  IconButton,
  List,
  ListOrStatus,
  Pagination,
  Row,
  SearchField,
  Section,
  SelectFilesButton,
  Toolbar,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { Period } from '../../../lib/period.ts'
import { formatShortDate, formatUsd } from '../expenses.ts'
import { ReceiptExports } from './ReceiptExports.tsx'
import { ReceiptThumbnail } from './ReceiptPreview.tsx'
import {
  getReceiptTitle,
  isReceiptDraft,
  type ExpenseReceipt,
  type ReceiptPage,
} from './receipts.ts'
import type { Uploads } from './uploads.ts'

interface ReceiptListProps {
  period: Period
  /** The receipts of the period that match the search. */
  list: ReturnType<typeof usePagedList<ReceiptPage>>
  search: string
  onSearchChange: (search: string) => void
  uploads: Uploads
  action: Action
  /** Restores the scroll position of the list. */
  scrollPositionRef: Ref<HTMLDivElement>
  /** Opens a receipt that isn't an expense yet. */
  onReview: (receipt: ExpenseReceipt) => void
  /** Opens a receipt that was saved as an expense. */
  onPreview: (receipt: ExpenseReceipt) => void
  onDelete: (receipt: ExpenseReceipt) => void
}

const ACCEPTED_TYPES = 'image/jpeg,image/png,image/webp,application/pdf'

/** Returns whether scanning failed because the user has closed the scanner. */
const isScanCanceled = (failure: unknown) =>
  (failure as { code?: unknown } | null)?.code === 'CANCELLED'

/** Lists the uploaded receipts, with buttons for adding more. */
export function ReceiptList(props: ReceiptListProps) {
  const { period, list, search, onSearchChange, uploads, action, scrollPositionRef } = props
  const { onReview, onPreview, onDelete } = props
  const isPhone = useIsPhone()
  const scanner = window.QuorvinReceiptScanner
  const scanReceipt = () =>
    void action.run('scan', async () => {
      try {
        uploads.addReceipt((await scanner?.scan('receipt')) ?? [])
      } catch (failure) {
        if (isScanCanceled(failure)) return
        throw new Error(
          failure instanceof Error && failure.message
            ? getErrorMessage(failure)
            : 'Scanning unavailable. Upload a photo or PDF instead.',
        )
      }
    })

  return (
    <>
      <Toolbar ref={scrollPositionRef}>
        <SearchField
          label="Search receipts"
          placeholder={isPhone ? 'Search receipts' : 'Search merchant, category or filename'}
          value={search}
          onChange={onSearchChange}
        />
        {scanner && (
          <Button icon={<ScanLine />} busy={action.isBusy('scan')} onClick={scanReceipt}>
            Scan Receipt
          </Button>
        )}
        <SelectFilesButton
          tone="primary"
          accept={ACCEPTED_TYPES}
          multiple
          onFiles={uploads.addReceipt}
        >
          Upload receipt
        </SelectFilesButton>
      </Toolbar>
      <HelpPopover expandsInPlace title="Receipt upload tips">
        <HintText>
          One receipt per upload; include its pages together. Photos are compressed—check
          readability before saving. Receipts stay private until you submit the expense. Scans do
          not go to My Files.
        </HintText>
      </HelpPopover>
      <ListOrStatus
        loadState={list}
        actionRunner={action}
        count={list.items.length}
        onClear={search !== '' && (() => onSearchChange(''))}
        empty={{
          icon: 'file',
          title: 'No receipts in this period.',
          text: 'Upload a receipt to review its details and save it to an expense.',
        }}
      >
        <List aria-label="Receipts" aria-busy={list.isPreviousData || list.loadingMore}>
          {list.items.map((receipt) => (
            <Row
              key={receipt.id}
              startContent={<ReceiptThumbnail url={receipt.files[0]?.thumbnail_url} />}
              title={getReceiptTitle(receipt)}
              note={
                isReceiptDraft(receipt)
                  ? 'Draft · not an expense yet'
                  : receipt.entry && formatShortDate(receipt.entry.transaction_date)
              }
              endContent={
                isReceiptDraft(receipt) ? (
                  <span data-tone="warning" className="qv-expense-amount">
                    Review & save
                  </span>
                ) : (
                  receipt.entry && formatUsd(receipt.entry.amount)
                )
              }
              onOpen={() => (isReceiptDraft(receipt) ? onReview(receipt) : onPreview(receipt))}
              actions={
                <IconButton
                  icon="delete"
                  label={`Remove ${getReceiptTitle(receipt)}`}
                  data-qv-row-action=""
                  busy={action.isBusy(`remove ${receipt.id}`)}
                  onClick={() => onDelete(receipt)}
                />
              }
            />
          ))}
        </List>
        <Pagination
          page={list.page}
          pages={list.data?.lastResponse.pages ?? 1}
          label="Receipts"
          disabled={list.loadingMore}
          onChange={list.goTo}
        />
      </ListOrStatus>
      {list.data && (
        <Section title="Export receipts for your accountant" icon="download" toolGroup="expense">
          <HintText>
            Exports include expenses in the selected period and identify missing receipts. ZIP
            includes CSV and archived receipt files; PDF includes rendered receipt copies.
          </HintText>
          <ReceiptExports period={period} scope="personal" />
        </Section>
      )}
    </>
  )
}
