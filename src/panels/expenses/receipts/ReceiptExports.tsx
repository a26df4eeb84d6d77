import { ExportButtons } from '../share/ExportButtons.tsx'
import { exportReceipts, type ReceiptExport, type ReceiptExportScope } from './receipts.ts'

const FORMATS = [
  ['Receipt checklist CSV', 'csv'],
  ['Receipts PDF', 'pdf'],
  ['Accountant ZIP', 'zip'],
] as const

export const ReceiptExports = (exportScope: ReceiptExportScope) => (
  <ExportButtons<ReceiptExport>
    key={JSON.stringify(exportScope)}
    choices={FORMATS.map(([label, format]) => ({
      label,
      createFile: () => exportReceipts(format, exportScope),
    }))}
    getTextAfterCount={({ missing_receipts }) => `expenses · ${missing_receipts} missing receipts`}
  />
)
