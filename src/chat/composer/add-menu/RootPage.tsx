/*
 * Renders a root page of the add menu from the props, the session and the device's abilities.
 * Entries with a submenu call `onShow` with a page name, while most others hand a function to
 * `choose` and use the result as their click handler. Those functions prefill the text, select a
 * quick action, or start a scan or review. Scanning, reviewing and image creation appear only if
 * their conditions hold in the current render.
 */
import { BookOpen, Image, ScanLine } from 'lucide-react'
import { canUseImageGeneration, IMAGE_PROMPT_PREFIX } from '../../../lib/imageGeneration.ts'
import { session } from '../../../lib/session.ts'
import { useComposerStore } from '../useComposer.ts'
import { mayReview } from '../mayReview.ts'
import { AddMenuItem } from './AddMenuItem.tsx'
import type { AddMenuPageProps } from './AddMenuPages.tsx'
import { useCaptures } from './captures.ts'
import { startReceiptScan } from './startReceiptScan.ts'

/**
 * `onShowPrompts` and the `onShow` calls bypass `choose`, so whatever `choose` adds to a click
 * doesn't apply to them.
 */
export function RootPage({ choose, onShow, onPickFile, onShowPrompts }: AddMenuPageProps) {
  const composer = useComposerStore()
  // May be missing, which hides the document entry. The receipt entry tests the scanner global
  // separately.
  const { scanDocument } = useCaptures()
  // Without a role the user is treated as a client, which matches the fallback in `mayReview`.
  // Image creation is decided from the role together with `clientToolAccess`.
  const { role = 'client', clientToolAccess } = session()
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
          onClick={choose(scanDocument)}
        />
      )}
      {window.QuorvinReceiptScanner && (
        <AddMenuItem
          icon="money"
          label="Scan Receipt"
          hint="Review and save to My Expenses"
          onClick={choose(() => void startReceiptScan())}
        />
      )}
      <AddMenuItem
        icon="clock"
        label="Recent Files"
        hint="From Files"
        hasSubmenu
        onClick={() => onShow('recent')}
      />
      {mayReview() && (
        <>
          <hr />
          <AddMenuItem
            icon="shield"
            label="Review Contract or Document"
            hint="Run a structured risk review"
            accent
            onClick={choose(() => {
              // The review has to start first, since its result decides whether the user is asked
              // for a file.
              if (composer.startReview()) onPickFile()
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
        onClick={choose(() => composer.prefillText('Set a reminder for me to '))}
      />
      <hr />
      <AddMenuItem
        icon="globe"
        label="Web Search"
        hint="Get an immediate web answer"
        onClick={choose(() => composer.selectQuickAction('web_search', 'Search the web for: '))}
      />
      <AddMenuItem
        icon="search"
        label="Deep Research"
        hint="Build a background cited report"
        accent
        onClick={choose(() => composer.selectQuickAction('deep_research'))}
      />
      {canUseImageGeneration(role, clientToolAccess) && (
        <AddMenuItem
          icon={<Image />}
          label="Create Image"
          hint="Generate an image"
          onClick={choose(() => composer.prefillText(IMAGE_PROMPT_PREFIX))}
        />
      )}
    </>
  )
}
