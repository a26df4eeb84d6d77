import { useState } from 'react'
import { Button, IconButton } from '../../../kit/ui/index.ts'
import { ContactExportDialog } from './ContactExportDialog.tsx'
import './exchange.css'

export interface ExportShareProps {
  /**
   * Filters of the displayed list of people. The service uses the same filters to find the people
   * to export.
   */
  filters: object
  label?: string
  iconOnly?: boolean
  disabled?: boolean
  /** Puts a request to the assistant into the chat's message field. */
  onAsk?: (text: string) => void
}

/** Button for exporting a list of people: as a file, as email addresses, or to a CRM. */
export default function ExportShare(props: ExportShareProps) {
  const { filters, label = 'Export / share', iconOnly = false, disabled = false, onAsk } = props
  const [isOpen, setOpen] = useState(false)
  // The dialog's filter is stored here, so that it is still set when the dialog opens again.
  const [emailOnly, setEmailOnly] = useState(false)
  const buttonProps = { disabled, onClick: () => setOpen(true) }
  return (
    <>
      {iconOnly ? (
        <IconButton icon="download" label={label} {...buttonProps} />
      ) : (
        <Button size="small" icon="download" title={label} {...buttonProps}>
          {label}
        </Button>
      )}
      {isOpen && (
        <ContactExportDialog
          filters={filters}
          emailOnly={emailOnly}
          onEmailOnlyChange={setEmailOnly}
          onAsk={onAsk}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  )
}
