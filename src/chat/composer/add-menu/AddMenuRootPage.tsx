/*
 * Renders the first level of the composer's add menu. Entries either switch to another menu page
 * through `onShow` or start an action on the composer, the file picker or the scanner. Actions
 * that end the menu are wrapped in `createCloseMenuAndRunHandler`. Optional entries depend on the
 * device, the user's role and the session's tool access, and all these conditions are read during
 * rendering.
 */
import { BookOpen, Image, ScanLine } from 'lucide-react'
import { canUseImageGeneration, IMAGE_PROMPT_PREFIX } from '../../../lib/imageGeneration.ts'
import { getSession } from '../../../lib/session.ts'
import { useComposerStore } from '../useComposer.ts'
import { canReviewDocuments } from '../canReviewDocuments.ts'
import { AddMenuItem } from './AddMenuItem.tsx'
import type { AddMenuPageProps } from './AddMenuPages.tsx'
import { useCaptureActions } from './captures.ts'
import { startReceiptScan } from './startReceiptScan.ts'

/**
 * `onShowPrompts` is passed on unwrapped because the callback made in `ComposerAddMenu` closes the
 * menu itself. `onShow` is unwrapped because the menu has to stay open to show the next page.
 */
export function AddMenuRootPage({
  createCloseMenuAndRunHandler,
  onShow,
  onPickFile,
  onShowPrompts,
}: AddMenuPageProps) {
  const composer = useComposerStore()
  // `scanDocument` is falsy without `window.QuorvinReceiptScanner`, so the document and receipt
  // entries both depend on that global.
  const { scanDocument } = useCaptureActions()
  // A session without a role counts as a client, the same default that `canReviewDocuments` uses.
  // The default replaces undefined, but not null.
  const { role = 'client', clientToolAccess } = getSession()
  return (
    <>
      <AddMenuItem
        icon={<BookOpen />}
        label="Prompt Library"
        hint="Verified prompts by tool"
        accent
        onClick={onShowPrompts}
      />
      <hr />
      <AddMenuItem
        icon="file"
        label="Add Files or Photos"
        hint="Your device or Quorvin Files"
        hasSubmenu
        onClick={() => onShow('sources')}
      />
      {scanDocument && (
        <AddMenuItem
          icon={<ScanLine />}
          label="Scan Document"
          hint="Crop, straighten and attach a PDF"
          onClick={createCloseMenuAndRunHandler(scanDocument)}
        />
      )}
      {window.QuorvinReceiptScanner && (
        <AddMenuItem
          icon="money"
          label="Scan Receipt"
          hint="Review and save to My Expenses"
          onClick={createCloseMenuAndRunHandler(() => void startReceiptScan())}
        />
      )}
      <AddMenuItem
        icon="clock"
        label="Recent Files"
        hint="From Files"
        hasSubmenu
        onClick={() => onShow('recent')}
      />
      {canReviewDocuments() && (
        <>
          <hr />
          <AddMenuItem
            icon="shield"
            label="Review Contract or Document"
            hint="Run a structured risk review"
            accent
            onClick={createCloseMenuAndRunHandler(() => {
              // The return value decides whether the file picker opens: a falsy result leaves it
              // closed.
              if (composer.startDocumentReview()) onPickFile()
            })}
          />
        </>
      )}
      <hr />
      <AddMenuItem
        icon="bell"
        label="Set a Reminder"
        hint="Schedule an alert"
        accent
        onClick={createCloseMenuAndRunHandler(() =>
          composer.prefillText('Set a reminder for me to '),
        )}
      />
      <hr />
      <AddMenuItem
        icon="globe"
        label="Web Search"
        hint="Get an immediate web answer"
        onClick={createCloseMenuAndRunHandler(() =>
          composer.selectQuickAction('web_search', 'Search the web for: '),
        )}
      />
      <AddMenuItem
        icon="search"
        label="Deep Research"
        hint="Build a background cited report"
        accent
        onClick={createCloseMenuAndRunHandler(() => composer.selectQuickAction('deep_research'))}
      />
      {canUseImageGeneration(role, clientToolAccess) && (
        <AddMenuItem
          icon={<Image />}
          label="Create Image"
          hint="Generate an image"
          onClick={createCloseMenuAndRunHandler(() => composer.prefillText(IMAGE_PROMPT_PREFIX))}
        />
      )}
    </>
  )
}
