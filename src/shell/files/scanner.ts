import { emitAppEvent } from '../../lib/events.ts'
import type { DeviceFile } from '../device/device.ts'
import { device } from '../device/native.ts'
import { LIMIT_BYTES, readDeviceFiles } from './deviceFiles.ts'

let receipts: File[] = []

/** Makes the scanner available to the web app if the phone has one. */
export async function installReceiptScanner(): Promise<void> {
  const { scanner } = device
  if (!scanner || !(await scanner.isSupported().catch(() => false))) return
  window.QuorvinReceiptScanner = {
    scan: async (kind) => readScannedFiles((await scanner.scan(kind)).files),
    stage: stageReceipts,
    hasPending: () => receipts.length > 0,
    takePending() {
      const taken = receipts
      receipts = []
      return taken
    },
  }
}

/** Reads the pages of a scan. The scanner's own copies are always deleted. */
export async function readScannedFiles(pages: DeviceFile[]): Promise<File[]> {
  try {
    const files = await readDeviceFiles(pages)
    if (files.reduce((bytes, { size }) => bytes + size, 0) > LIMIT_BYTES)
      throw new Error('Scan fewer pages: the combined upload limit is 25 MB.')
    return files
  } finally {
    device.scanner?.cleanUp(pages.map(({ path }) => path)).catch(() => {})
  }
}

export function stageReceipts(files: File[]): void {
  receipts = files
  openExpensesWithReceipts()
}

/** Opens the expense panel, which takes the scanned receipts. */
export function openExpensesWithReceipts(): void {
  if (receipts.length === 0) return
  emitAppEvent('quorvin:open-receipts')
  emitAppEvent('quorvin:receipt-scan', { files: receipts })
}
