import { Button } from '../../../kit/ui/index.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { restoreImageMetadata } from '../../document/restoreImageMetadata.ts'
import type { CreativeDesign } from '../../document/records.ts'
import type { StudioCore } from '../../panel/createStudio.ts'
import { setDesignArchived } from '../session/archive.ts'
import type { SavedDesign } from '../session/createDesignSession.ts'
import { loadDesign } from '../session/saving.ts'
import { work } from '../session/work.ts'

/** Opens the unsaved design that the browser has kept, if there is one. */
export async function recoverDesign(studio: StudioCore): Promise<void> {
  const draft = studio.readDraft()
  // What can't be read is nothing to ask about.
  if (!draft) return studio.report('Designs', { unsaved: false })
  const { document, saved } = draft
  studio.design.latest.drop()
  studio.design.take({ saved, document })
  studio.show('Designs')
  say(studio, 'Recovered your unsaved design.')
  if (saved) await compareWithSaved(studio, saved)
}

/** It can be worked on meanwhile: what is typed stays above the saved design. */
const compareWithSaved = (studio: StudioCore, draft: SavedDesign): Promise<boolean> =>
  work(studio, async (isCurrent) => {
    say(studio, 'Recovered your unsaved design.')
    const saved = await loadDesign(draft.id).catch(() => null)
    const { document } = studio.design.getState()
    if (!isCurrent() || !document) return
    if (!saved)
      return say(
        studio,
        'Your recovered draft is preserved. The saved version could not be checked.',
      )
    if (saved.archived) return offerRestoring(studio, saved, draft)
    const whole = restoreImageMetadata(document, saved.document)
    const isUnchanged = sameJsonContent(whole, saved.document)
    const isCurrentRevision = isUnchanged || saved.revision === draft.revision
    studio.design.settleSaved(isCurrentRevision ? saved : draft, whole)
    if (isUnchanged) studio.tell('Opened the saved design.')
    else if (isCurrentRevision)
      say(studio, 'Recovered your unsaved design. Save it or discard it before continuing.')
    else
      say(
        studio,
        'Your recovered draft differs from a newer saved revision. Your draft is preserved.',
      )
  })

/** `refusal` tells why it hasn't worked; the way stays open. */
function offerRestoring(
  studio: StudioCore,
  saved: CreativeDesign,
  draft: SavedDesign,
  refusal: React.ReactNode = null,
): void {
  const { id, revision, document } = saved
  const tell: StudioCore['tell'] = (words, tone, ms) =>
    tone === 'error' ? offerRestoring(studio, saved, draft, words) : studio.tell(words, tone, ms)
  const restore = async () => {
    if (
      await setDesignArchived({ ...studio, tell }, { id, revision, title: document.title }, false)
    )
      await compareWithSaved(studio, draft)
  }
  say(
    studio,
    <>
      {refusal} Recovered your draft for an archived design. Restore the design from Archived before
      saving this draft.{' '}
      <Button size="small" onClick={() => void restore()}>
        Restore to library
      </Button>
    </>,
  )
}

/** What has come back stays said until somebody has read it. */
const say = ({ tell }: StudioCore, words: React.ReactNode) => tell(words, 'info', Infinity)
