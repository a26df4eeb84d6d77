import { Button, ModalDialog, ServiceDownload, Toolbar } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { SaveButton } from '../../kit/SaveButton.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { saveDesign } from '../session/saving.ts'
import { DesignChecks } from './DesignChecks.tsx'
import { ExportDesignForm } from './ExportDesignForm.tsx'
import { getLastExportIfCurrent, switchToExportPreview } from './exports.ts'
import { isPreviewableExportFormat } from './formats.ts'
import './download.css'

/** The options for downloading the design. */
export default function DownloadDialog({ onClose }: { onClose: () => void }) {
  const { prefillChat, busy, design, core } = useStudio()
  const { saved, dirty, lastExport, hint } = useOpenDesignState((state) => ({
    saved: state.saved,
    dirty: state.dirty,
    lastExport: getLastExportIfCurrent(state),
    hint: state.output.hint,
  }))
  const askAssistantAboutDesign = () => {
    // Close the dialog first, because it would cover the conversation.
    onClose()
    prefillChat(
      `Let's work on Creatives design #${saved?.id}, revision ${saved?.revision}. Review its layout and suggest improvements before changing it.`,
    )
  }
  return (
    <ModalDialog title="Download your design" onClose={onClose}>
      <div className="qv-download">
        <p>
          Choose a format, create the file, then use its download link. A copy stays in My Files →
          Outputs.
        </p>
        {(dirty || !saved) && (
          <Toolbar>
            <span>{hint || 'Save your design changes before creating a download.'}</span>
            <SaveButton size="small" busy={busy} onClick={() => void saveDesign(core)}>
              Save design
            </SaveButton>
          </Toolbar>
        )}
        <ExportDesignForm studio={core} />
        {lastExport && (
          <Toolbar>
            <ServiceDownload href={path`/api/files/${lastExport.id}/download`}>
              Download last verified export
            </ServiceDownload>
            {isPreviewableExportFormat(lastExport.format) && (
              <Button onClick={() => switchToExportPreview(design, lastExport)}>
                Review last export
              </Button>
            )}
          </Toolbar>
        )}
        <DesignChecks />
        <Button
          tone="quiet"
          size="small"
          icon="chat"
          disabled={!saved || dirty || busy}
          onClick={askAssistantAboutDesign}
        >
          Discuss this design in chat
        </Button>
      </div>
    </ModalDialog>
  )
}
