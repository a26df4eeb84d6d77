import { Button, DialogFooter, ModalDialog } from '../../kit/ui/index.ts'

export function CreativesNotice({ onClose }: { onClose: () => void }) {
  return (
    <ModalDialog title="Creatives" size="small" onClose={onClose}>
      <p>This tool is only accessible on tablets or desktops.</p>
      <DialogFooter>
        <Button tone="primary" data-qv-focus-first onClick={onClose}>
          OK
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
