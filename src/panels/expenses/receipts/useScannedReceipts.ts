import { useEffect, useEffectEvent } from 'react'
import { onAppEvent } from '../../../lib/events.ts'

/** Calls `onScan` with receipts that the phone app has scanned. */
export function useScannedReceipts(isOpen: boolean, onScan: (files: readonly File[]) => void) {
  const takePendingScans = useEffectEvent(() => {
    const files = window.QuorvinReceiptScanner?.takePending() ?? []
    if (files.length > 0) onScan(files)
  })
  useEffect(() => {
    if (!isOpen) return undefined
    // Receipts may have been scanned before the panel was mounted.
    queueMicrotask(() => takePendingScans())
    return onAppEvent('quorvin:receipt-scan', () => takePendingScans())
  }, [isOpen])
}
