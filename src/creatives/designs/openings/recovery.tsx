import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { restoreImageMetadata } from '../../document/restoreImageMetadata.ts'
import type { StudioCore } from '../../panel/createStudio.ts'
import type { SavedDesign } from '../session/createDesignSession.ts'
import { offerRestoring } from '../session/offerRestoring.tsx'
import { loadDesign, registerStudio } from '../session/saving.ts'
import { runExclusive } from '../session/runExclusive.ts'

/** Opens the unsaved design that was left or that the browser has kept, if there is one. */
export async function recoverDesign(studio: StudioCore): Promise<void> {
  const left = registerStudio(studio)
  const draft = left ?? studio.readDraft()
  // What can't be read is nothing to ask about.
  if (!draft) return studio.report('Designs', { unsaved: false })
  const { document, saved, unanswered } = draft
  studio.design.latest.invalidate()
  studio.design.open({ saved, document })
  studio.design.setUnanswered(unanswered)
  studio.showTab('Designs')
  tellUntilRead(studio, 'Recovered your unsaved design.')
  if (saved) await compareWithSaved(studio, saved)
}

/** It can be worked on meanwhile: what is typed stays above the saved design. */
const compareWithSaved = (studio: StudioCore, draft: SavedDesign): Promise<boolean> =>
  runExclusive(studio, async (isCurrent) => {
    tellUntilRead(studio, 'Recovered your unsaved design.')
    const saved = await loadDesign(draft.id).catch(() => null)
    const { document, saved: known } = studio.design.getState()
    // The answer to a save that was under way has told more.
    if (!isCurrent() || !document || known?.revision !== draft.revision) return
    if (!saved)
      return tellUntilRead(
        studio,
        'Your recovered draft is preserved. The saved version could not be checked.',
      )
    if (saved.archived)
      return offerRestoring(
        studio,
        { ...saved, title: saved.document.title },
        {
          words:
            'Recovered your draft for an archived design. Restore the design from Archived before saving this draft.',
          onRestored: () => compareWithSaved(studio, draft),
        },
      )
    const whole = restoreImageMetadata(document, saved.document)
    const isUnchanged = sameJsonContent(whole, saved.document)
    const isCurrentRevision = isUnchanged || saved.revision === draft.revision
    studio.design.finishSave(isCurrentRevision ? saved : draft, whole)
    if (isUnchanged) studio.toast('Opened the saved design.')
    else if (isCurrentRevision)
      tellUntilRead(
        studio,
        'Recovered your unsaved design. Save it or discard it before continuing.',
      )
    else
      tellUntilRead(
        studio,
        'Your recovered draft differs from a newer saved revision. Your draft is preserved.',
      )
  })

/** What has come back stays said until somebody has read it. */
const tellUntilRead = ({ toast }: StudioCore, words: string) => toast(words, 'info', Infinity)
