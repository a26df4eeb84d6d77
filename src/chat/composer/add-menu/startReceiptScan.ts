import { createClient } from '../../../lib/http.ts'
import { captureOrAlert } from './captures.ts'

const request = createClient({
  errorSources: [],
  fallback: 'Expense Tracker receipt access is unavailable for your account.',
})

/**
 * Scans receipts for the Expense Tracker, which opens with them. They are never attached to the
 * message.
 */
export async function startReceiptScan(): Promise<void> {
  const scanner = window.QuorvinReceiptScanner
  if (!scanner) return
  const scan = async () => {
    await request('/api/budget/receipts', { query: { page: 1 } })
    return scanner.scan('receipt')
  }
  const receipts = await captureOrAlert(
    scan,
    'Scanning unavailable. Upload a receipt in Expense Tracker.',
  )
  if (receipts.length > 0) scanner.stage(receipts)
}
