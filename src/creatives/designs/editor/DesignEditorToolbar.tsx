/*
 * Renders the action bar above an open design and the two controls only it uses: the title input
 * and the version list. Each control takes its value and disabled state from the shared
 * open-design state, so a change made elsewhere in the studio shows up here. Edits go back through
 * the design store, while saving, exporting and version switching are handed the studio core.
 * Viewing an older version turns off most actions, because they are meant for the current
 * document.
 */
import { Printer, Search } from 'lucide-react'
import { Button, IconButton, Select, Toolbar } from '../../../kit/ui/index.ts'
import { joinLinesWithSpaces } from '../../../lib/text.ts'
import { LIMITS } from '../../document/limits.ts'
import { SelectWithNote } from '../../kit/SelectWithNote.tsx'
import { SaveButton } from '../../kit/SaveButton.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { openDownloadDialog, reviewAndPrint } from '../download/exports.ts'
import { saveDesign } from '../session/saving.ts'
import { openSavedVersion, reloadVersionList } from '../session/versions.ts'
import { versionListEntries } from '../versions/entries.ts'
import { DesignMenu } from './DesignMenu.tsx'
import './editor.css'

/**
 * The bar above an open design, with its title, a list of its versions and the main actions, such
 * as "Save".
 */
export function DesignEditorToolbar({ titleId }: { titleId: string }) {
  const { busy, leaveDesign, core } = useStudio()
  // A design counts as saved once a saved record exists, even if later edits make it dirty, so the
  // two flags are independent.
  const { isSaved, dirty, isViewingVersion } = useOpenDesignState(
    ({ saved, dirty: isDirty, viewedVersion }) => ({
      isSaved: saved !== null,
      dirty: isDirty,
      isViewingVersion: viewedVersion !== null,
    }),
  )
  // Needs unsaved changes and the current document on screen. While an older version is viewed,
  // this stays false even if dirty is true.
  const canSave = dirty && !isViewingVersion
  // Download requires a saved design without pending edits, whereas printing is also offered for a
  // dirty or never saved design.
  return (
    <Toolbar className="qv-editor-bar">
      <Button tone="quiet" size="small" icon="back" disabled={busy} onClick={leaveDesign}>
        Designs
      </Button>
      <EditableDesignTitle id={titleId} />
      {isSaved ? <DesignVersionSelect /> : <small role="status">Not saved</small>}
      <SaveButton
        size="small"
        disabled={!canSave}
        busy={busy}
        onClick={() => void saveDesign(core)}
      >
        {busy ? 'Working…' : 'Save'}
      </SaveButton>
      <Button
        size="small"
        icon="download"
        disabled={busy || dirty || !isSaved || isViewingVersion}
        onClick={() => openDownloadDialog(core)}
      >
        <span>Download</span>
      </Button>
      <Button
        size="small"
        icon={<Printer />}
        disabled={busy || isViewingVersion}
        onClick={() => void reviewAndPrint(core)}
      >
        <span>Review &amp; print</span>
      </Button>
      <IconButton
        icon={<Search />}
        label="Find in design"
        disabled={isViewingVersion}
        onClick={core.design.openSearch}
      />
      <DesignMenu />
    </Toolbar>
  )
}

/**
 * The hidden span carries the id passed in from outside, so that other markup can refer to the
 * title as text. The input shows the same title with its line breaks joined into spaces.
 */
function EditableDesignTitle({ id }: { id: string }) {
  const { design } = useStudio()
  // The title of a viewed version wins over that of the open document, and an empty string stands
  // in when neither exists.
  const { title, readOnly } = useOpenDesignState(({ document, viewedVersion, readOnly }) => ({
    title: (viewedVersion?.document ?? document)?.title ?? '',
    readOnly,
  }))
  // Reads the document at the moment of typing instead of the rendered one, so that other recent
  // edits are kept in the copy. Without an open document nothing happens.
  const changeDesignTitle = (newTitle: string) => {
    const { document } = design.getState()
    if (document) design.change({ ...document, title: newTitle }, { undoStep: 'title' })
  }
  return (
    <>
      <span id={id} hidden>
        {title}
      </span>
      <input
        className="qv-editor-title"
        aria-label="Design title"
        data-panel-field="creative_title"
        maxLength={LIMITS.title}
        value={joinLinesWithSpaces(title)}
        disabled={readOnly}
        onChange={({ target }) => changeDesignTitle(target.value)}
      />
    </>
  )
}

function DesignVersionSelect() {
  const { busy, core } = useStudio()
  // An undefined viewed revision means that the current document is on screen, so the list then
  // falls back to the current revision.
  const { current, versions, viewed, dirty } = useOpenDesignState((state) => ({
    current: state.saved?.revision ?? 0,
    versions: state.saved?.revisions,
    viewed: state.viewedVersion?.revision,
    dirty: state.dirty,
  }))
  // Choosing the current revision passes null instead of its number, which leaves the old version.
  // With current 7, picking 5 requests 5, and picking 7 requests null. Focusing the list refreshes
  // its entries.
  return (
    <SelectWithNote className="qv-editor-version" note={dirty && 'Unsaved changes'}>
      <Select
        aria-label="Design version"
        value={viewed ?? current}
        disabled={busy || dirty}
        onFocus={() => void reloadVersionList(core)}
        onChange={(revision) => void openSavedVersion(core, revision === current ? null : revision)}
        options={versionListEntries(current, versions).map(({ revision }) => ({
          value: revision,
          label: `Version ${revision}${revision === current ? ' · Current' : ''}`,
        }))}
      />
    </SelectWithNote>
  )
}
