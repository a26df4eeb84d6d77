import { createHttpClient } from '../../../lib/http.ts'
import { captureFilesOrAlert } from './captures.ts'

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'Expense Tracker receipt access is unavailable for your account.',
})

/** Scans receipts and opens them in the Expense Tracker. They aren't attached to the message. */
export async function startReceiptScan(): Promise<void> {
  const scanner = window.QuorvinReceiptScanner
  if (!scanner) return
  const checkAccessAndScanReceipt = async () => {
    // The receipts aren't needed: the request fails if the user has no access to them.
    await request('/api/budget/receipts', { query: { page: 1 } })
    return scanner.scan('receipt')
  }
  const receipts = await captureFilesOrAlert(
    checkAccessAndScanReceipt,
    'Scanning unavailable. Upload a receipt in Expense Tracker.',
  )
  if (receipts.length > 0) scanner.stage(receipts)
}
