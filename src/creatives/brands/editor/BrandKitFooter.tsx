/*
 * Offers saving, exporting, applying and discussing the open brand kit. Export works from the
 * stored kit, which it loads again and compares by revision, while applying uses the draft in the
 * editor. Both are disabled while there are unsaved changes, so what the user sees is what gets
 * exported or applied. Saving, exporting and applying share `runExclusive`, and the handlers read
 * the editor's store when they run and not when the buttons were drawn.
 */
import { Button, downloadOrShareBlob, HintText, Toolbar } from '../../../kit/ui/index.ts'
import { toObjectOrEmpty } from '../../../lib/read.ts'
import { readBrandKit } from '../../document/readBrandKit.ts'
import { loadWorkspaceItem } from '../../items/loadWorkspaceItem.ts'
import { useItemSaveHandler } from '../../items/useItemSaveHandler.ts'
import { SaveButton } from '../../kit/SaveButton.tsx'
import { useFontCatalog } from '../../kit/useFontCatalog.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { applyBrandToOpenDesign } from '../applyBrandToOpenDesign.ts'
import { buildBrandKitArchive } from '../archive/archive.ts'
import { useBrandKitActions, useKitEditorState } from '../brandKitEditor.ts'

const DISCUSS_PROMPT =
  'Review the brand kit and Aesthetic Design Questionnaire shown in the Creatives panel. Suggest a clear design direction; do not invent missing answers.'

/** The buttons to save, export and apply the brand kit. */
export function BrandKitFooter() {
  const { busy, toast, prefillChat, core } = useStudio()
  const { editor, runExclusive } = useBrandKitActions()
  // Two separate conditions: a new kit has no saved version even while `dirty` is false, and a
  // saved kit can have unsaved changes. Exporting requires a saved version without changes.
  const { isSaved, dirty } = useKitEditorState((state) => ({
    isSaved: state.saved !== null,
    dirty: state.dirty,
  }))
  const catalog = useFontCatalog()
  // Applying needs a target, so its button stays disabled while no design is open.
  const hasDesign = useOpenDesignState(({ document }) => document !== null)
  const save = useItemSaveHandler('Brand kits', editor, runExclusive, SAVED_MESSAGE)
  const exportBrandKit = () =>
    runExclusive(async () => {
      const { saved } = editor.store.getState()
      // Also narrows the type: the ID and revision below exist only for a saved kit.
      if (!saved) return
      // Started without `await`, so that the message can be given the running promise. The result
      // is awaited afterwards.
      const exportPromise = downloadSavedBrandKit(saved.id, saved.revision)
      toast('Collecting your brand kit files…', 'info', exportPromise)
      const omissions = await exportPromise
      // Omitted files don't make the export fail. The user still gets the archive, plus a warning
      // that stays until dismissed because it lists what is absent.
      if (omissions.length === 0) toast(EXPORTED_MESSAGE)
      else toast(describeOmittedAssets(omissions), 'warning', 'until-dismissed')
    })
  const applyKitToOpenDesign = () =>
    runExclusive(async () => {
      const { draft } = editor.store.getState()
      if (!draft) return
      // Awaited before the tab changes, so if applying fails, the user stays at the brand kit and
      // no success message appears.
      await applyBrandToOpenDesign(core, draft, catalog)
      core.showTab('Designs')
      toast('Applied brand colors and fonts to unlocked objects. Review and save the draft.')
    })
  return (
    <>
      <HintText>
        Applying sets the canvas color and restyles unlocked objects with this palette and fonts.
        Review the draft, then Save. Choose approved logos and artwork directly from the brand
        selector in Designs. Company Documents can apply a kit in Branding and appearance. Video and
        3D can attach approved media from their reference boards.
      </HintText>
      <Toolbar className="qv-brand-save" data-qv-foot="">
        <SaveButton busy={busy} disabled={!dirty} onClick={save}>
          Save brand kit
        </SaveButton>
        <Button
          icon="download"
          disabled={busy || dirty || !isSaved}
          title={
            dirty
              ? 'Save changes before exporting'
              : 'Download a portable ZIP with guide, colors and original assets'
          }
          onClick={() => void exportBrandKit()}
        >
          Export brand kit
        </Button>
        <Button disabled={busy || dirty || !hasDesign} onClick={() => void applyKitToOpenDesign()}>
          Apply to open design
        </Button>
        <Button
          tone="quiet"
          icon="sparkles"
          disabled={busy}
          onClick={() => prefillChat(DISCUSS_PROMPT)}
        >
          Discuss direction with Quorvin
        </Button>
      </Toolbar>
    </>
  )
}

const SAVED_MESSAGE = 'Brand kit saved. Existing designs keep their own snapshots.'
const EXPORTED_MESSAGE =
  'Brand kit exported: printable guide, colors, saved kit data and available original assets.'
/**
 * For two omissions "a" and "b", the text starts with "Brand kit exported with 2 omitted asset(s):
 * a; b."
 */
const describeOmittedAssets = (omissions: readonly string[]) =>
  `Brand kit exported with ${omissions.length} omitted asset(s): ${omissions.join('; ')}. Full details are in README.txt.`

/** Downloads a saved brand kit as a ZIP archive. Returns the files that couldn't be included. */
async function downloadSavedBrandKit(id: number, revision: number): Promise<readonly string[]> {
  // Fetches the kit again because the editor's copy may be older than the stored one, for instance
  // after a save in another window.
  const item = await loadWorkspaceItem(id)
  // With revision 4 in the editor and 5 in storage, the export stops instead of delivering content
  // that the user hasn't seen. An item that no longer exists gives undefined here and stops it as
  // well.
  if (item?.revision !== revision)
    throw new Error('This brand kit changed. Reopen it before exporting.')
  const kit = readBrandKit(toObjectOrEmpty(item.data))
  const { blob, filename, omissions } = await buildBrandKitArchive(kit, revision)
  // Awaited so that the omissions are reported after the file has been handed over, and a failure
  // here reaches the caller.
  await downloadOrShareBlob(blob, filename)
  return omissions
}
