/*
 * Renders the controls of an interactive page preview and keeps neither the page nor the view
 * options itself. Changes to the view go to the parent as partial objects, which it merges into
 * its state. Restarting, saving and opening versions go through the page store, whose current
 * state comes back in as `page`. Failed copies and downloads are reported to that store too, so
 * that errors appear in one place. While the page is streaming, its HTML is incomplete, so the
 * buttons that run, copy, download or save it are disabled.
 */
import { Copy, RotateCcw } from 'lucide-react'
import { useEffect } from 'react'
import { useCopyToClipboard, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  HeaderNote,
  IconButton,
  downloadOrShareBlob,
  Select,
} from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { formatDateTime } from '../../../lib/time.ts'
import type { PreviewView } from './InteractivePreview.tsx'
import type { PageOrigin, PreviewVersion } from './pageRequests.ts'
import type { PageState, PreviewedPageStore } from './previewedPage.ts'
import { PREVIEW_VIEWPORTS } from './viewports.ts'

interface PreviewToolbarProps {
  pageStore: PreviewedPageStore
  page: PageState
  view: PreviewView
  onViewChange: (changes: Partial<PreviewView>) => void
  streaming: boolean
  origin: PageOrigin
  /**
   * Whether the page belongs to a design in Creatives, so that it is saved there and not in the
   * user's files.
   */
  isManaged: boolean
}

export function HtmlPreviewToolbar(props: PreviewToolbarProps) {
  const { pageStore, page, view, onViewChange, streaming, origin, isManaged } = props
  const { html, fileId, versions, busy } = page
  const { result, copy } = useCopyToClipboard()
  // Hooks can't be called conditionally, so a managed page passes false here, which keeps the
  // availability request from being enabled.
  const canSaveMockups = useCanSaveMockups(!isManaged)
  // Loads the list again when the store or the file ID changes, such as from null to a number.
  // `void` drops the promise, because an effect may only return a cleanup function.
  useEffect(() => void pageStore.loadVersions(), [pageStore, fileId])

  const copyPageHtml = async () => {
    // Success needs no message here, because `result` changes the label and icon of the button.
    if (!(await copy(html)))
      pageStore.showError('Could not copy. You can download the HTML instead.')
  }
  // Catches failures itself, because the click handler discards the promise. With an empty title,
  // the file is called `preview.html`.
  const downloadPageHtml = () =>
    downloadOrShareBlob(
      new Blob([html], { type: 'text/html;charset=utf-8' }),
      `${origin.title || 'preview'}.html`,
    ).catch((failure: Error) => pageStore.showError(failure.message))

  return (
    <div className="qv-preview-tools">
      <div className="qv-preview-tabs">
        {TABS.map(({ tab, label }) => (
          <button
            key={tab}
            type="button"
            aria-pressed={view.tab === tab}
            onClick={() => onViewChange({ tab })}
          >
            {label}
          </button>
        ))}
      </div>
      <Select
        aria-label="Preview size"
        assistantFieldName="Preview size"
        value={view.viewport}
        onChange={(viewport) => onViewChange({ viewport })}
        options={SIZES}
      />
      {view.viewport !== 'fit' && (
        <Button
          size="small"
          tone="quiet"
          onClick={() => onViewChange({ isLandscape: !view.isLandscape })}
        >
          {view.isLandscape ? 'Landscape' : 'Portrait'}
        </Button>
      )}
      <div className="qv-preview-actions">
        <IconButton
          icon={<RotateCcw />}
          label="Restart"
          disabled={streaming}
          onClick={pageStore.restart}
        />
        <IconButton
          icon={view.isRunning ? 'stop' : 'play'}
          label={view.isRunning ? 'Stop' : 'Run preview'}
          disabled={streaming}
          onClick={() => onViewChange({ isRunning: !view.isRunning })}
        />
        <IconButton
          icon={result === 'Copied' ? 'check' : <Copy />}
          label={result ?? 'Copy'}
          disabled={streaming}
          onClick={() => void copyPageHtml()}
        />
        <IconButton
          icon="download"
          label="Download"
          disabled={streaming}
          onClick={() => void downloadPageHtml()}
        />
      </div>
      {!isManaged && (
        <Button
          size="small"
          icon="save"
          disabled={streaming || fileId !== null}
          busy={busy}
          onClick={() => void pageStore.save(origin)}
        >
          {busy ? 'Working…' : fileId ? 'Saved in Files' : 'Save to Files'}
        </Button>
      )}
      {canSaveMockups && (
        <Button
          size="small"
          disabled={busy || streaming}
          onClick={() => void pageStore.saveToMockups(origin)}
        >
          Save to Web & App Mockups
        </Button>
      )}
      {versions.length > 0 && (
        <Select
          aria-label="Saved preview version"
          assistantFieldName="Saved preview version"
          disabled={busy}
          value={String(fileId)}
          onChange={(id) => {
            // Option values are strings, so IDs are compared as strings. For an unsaved page, the
            // selected value is "null", which matches none of the versions.
            const version = versions.find((each) => String(each.id) === id)
            if (version) void pageStore.open(version)
          }}
          options={versions.map((version, index) => ({
            value: String(version.id),
            label: getPageVersionLabel(version, index),
          }))}
        />
      )}
      <HeaderNote isShownOnPhone label="About this preview" className="qv-preview-hint">
        {isManaged
          ? 'Interactive preview · Forms and buttons are demos.'
          : 'Try the design here; ask in chat to change it. Buttons and forms are examples, not live business actions.'}
      </HeaderNote>
    </div>
  )
}

/**
 * `as const` keeps each `tab` a literal type, so that it can be passed on as a `PreviewView`
 * change.
 */
const TABS = [
  { tab: 'preview', label: 'Preview' },
  { tab: 'code', label: 'Code' },
] as const

const SIZES = PREVIEW_VIEWPORTS.map(({ id, label }) => ({ value: id, label }))

/**
 * Relies on the versions being sorted from newest to oldest, because only index 0 is labeled as
 * the latest. An empty title gives way to the name, and a date that formats to nothing to the raw
 * value. For example, index 1 with the title "Menu" becomes "Earlier · Menu · " and the date.
 * Parts that are still empty are dropped along with their separator.
 */
const getPageVersionLabel = ({ title, name, created_at }: PreviewVersion, index: number) =>
  [index === 0 ? 'Latest' : 'Earlier', title || name, formatDateTime(created_at) || created_at]
    .filter(Boolean)
    .join(' · ')

const request = createHttpClient({ fallbackMessage: 'The studio could not be reached.' })

/** Returns whether the user can save pages as mockups in Creatives. */
function useCanSaveMockups(isEnabled: boolean): boolean {
  const { data } = useLoad(
    ['creatives', 'availability'],
    (signal) => request('/api/creatives/availability', { signal }),
    { enabled: isEnabled },
  )
  // Stays false until the response has arrived, and needs both flags to be exactly `true`, so a
  // missing flag hides the button. `isEnabled` is checked again so that data loaded earlier can't
  // show the button once the hook is disabled.
  return isEnabled && data?.['enabled'] === true && data['interactive_prototypes'] === true
}
