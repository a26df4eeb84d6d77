/*
 * Switches between an offer to enable animation and the full animation editor, depending on
 * whether the open document has `motion`. The editor's parts read the current page and document
 * from `useAnimationScenes` and write back through `design.change`, so each edit arrives as a new
 * document and rerenders them. `AnimationEditor` owns what they share outside the document: the
 * playhead, the endpoint being picked and the last error. A pick starts in
 * `ObjectAnimationSection`, is carried out in `AnimationPreviewArea`, and ends when the position
 * is set or the document or page changes.
 */
import { useEffect, useState } from 'react'
import { Button, HintText, ActionError, SelectField, Toolbar } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { CreativeDocument, PageAnimation } from '../../document/records.ts'
import { CreativeTaskHeader } from '../../kit/CreativeTaskHeader.tsx'
import { DEFAULT_MOTION } from '../../motion/scenes.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { createAnimationPlayhead } from '../../render/playhead.ts'
import { openDownloadDialog } from '../download/exports.ts'
import { changePageAnimation, getAnimationBlockReasons } from './changes.ts'
import { ObjectAnimationSection } from './ObjectAnimationSection.tsx'
import type { Endpoint } from './ItemAnimationControls.tsx'
import { DefaultMotionSettings } from './DefaultMotionSettings.tsx'
import { PageStyles } from './PageStyles.tsx'
import { SceneOrder } from './SceneOrder.tsx'
import { AnimationPreviewArea } from './AnimationPreviewArea.tsx'
import { PageAnimationTiming } from './PageAnimationTiming.tsx'
import { useAnimationScenes } from './useAnimationScenes.ts'
import type { ChangeOptions } from '../session/designState.ts'
import './animation.css'

/** The "Animation" section of a design, where the user animates its pages and their objects. */
export default function Animation() {
  const { design } = useStudio()
  // Enabling and removing animation only change `motion` in the document. This selector notices
  // that and swaps the two views, so neither button has to navigate.
  const isAnimated = useOpenDesignState(({ document }) => Boolean(document?.motion))
  return (
    <>
      <CreativeTaskHeader section="Animation" />
      <section className="qv-animation" aria-label="Animation editor">
        <header>
          <h4>Your animation</h4>
          {isAnimated && <AnimationPageSelect />}
          <Button tone="quiet" size="small" onClick={() => design.showSection('Versions')}>
            Revision history →
          </Button>
        </header>
        {isAnimated ? <AnimationEditor /> : <EnableAnimationSection />}
      </section>
    </>
  )
}

function AnimationPageSelect() {
  const { design } = useStudio()
  const { scenes, pageIndex, readOnly } = useAnimationScenes()
  // The selection is cleared because it refers to objects of the page being left, while the item
  // controls work on the last selected object.
  const showPageAndClearSelection = (nextPageIndex: number) => {
    design.showPage(nextPageIndex)
    design.select([])
  }
  return (
    <SelectField
      label="Editing page"
      hideLabel
      value={pageIndex}
      disabled={readOnly}
      onChange={showPageAndClearSelection}
      options={scenes.map(({ title }, index) => ({
        value: index,
        label: `${index + 1}. ${title}`,
      }))}
    />
  )
}

function EnableAnimationSection() {
  const { design } = useStudio()
  const { document, readOnly } = useAnimationScenes()
  // Each reason blocks enabling and is listed below the button, so a disabled button is explained
  // unless the cause is `readOnly`.
  const reasons = getAnimationBlockReasons(document)
  return (
    <>
      <p>
        Animate editable pages and individual items. Start with a page style, then choose what moves
        and when.
      </p>
      <Toolbar>
        <Button
          tone="primary"
          disabled={readOnly || reasons.length > 0}
          onClick={() => design.change({ ...document, motion: DEFAULT_MOTION })}
        >
          Enable animation
        </Button>
      </Toolbar>
      <AnimationObstacles reasons={reasons} />
    </>
  )
}

/**
 * The text of a reason is also its React key, so the reasons in one list must differ from each
 * other. An empty list renders nothing.
 */
const AnimationObstacles = ({ reasons }: { reasons: readonly string[] }) =>
  reasons.map((reason) => <HintText key={reason}>{reason}</HintText>)

/**
 * The start or end position of an object's movement, which the user is currently choosing on the
 * page. Any change to the design cancels this.
 */
interface EndpointPick {
  endpoint: Endpoint
  /**
   * The document as it was when the pick began. It is compared by identity, not by content, so it
   * must be the same object that the state holds.
   */
  document: CreativeDocument
  pageIndex: number
}

function AnimationEditor() {
  const { design } = useStudio()
  const { document, pageIndex, pageStart, animationDuration } = useAnimationScenes()
  // Preview the page shortly after its start, but not after the end of a very short design.
  const previewTime = Math.min(animationDuration - 0.001, pageStart + 0.8)
  // The initializer runs once, so one playhead lives as long as the editor, and later preview
  // times reach it through the effect below. For a page that starts at 3 s in a 6 s design, the
  // preview time is min(5.999, 3.8) = 3.8 s. If the whole design lasted 0.7 s, it would be 0.699
  // s.
  const [playhead] = useState(() => createAnimationPlayhead(previewTime))
  const [picking, setPicking] = useState<EndpointPick | null>(null)
  const [errorMessage, setErrorMessage] = useState('')
  // An outdated pick is ignored here and not cleared from the state. If the user picks on page 2
  // and then changes to page 3, `pageIndex` no longer matches and the preview returns. Code that
  // needs to know whether a pick is active must use this value, not `picking` alone.
  const isPicking = picking?.document === document && picking.pageIndex === pageIndex

  // After each change to the document or page, the preview jumps to a moment when the edited page
  // is visible. The cleanup pauses playback first, and also stops it when the editor is closed.
  // `pause` is handed over without its object, here and to `SceneOrder`, so it must not depend on
  // `this`.
  useEffect(() => {
    playhead.seek(previewTime)
    return playhead.pause
  }, [playhead, document, pageIndex, previewTime])

  // Both computing the new document and applying it can fail, so both are inside the `try`. If
  // `changePageAnimation` throws, `design.change` isn't reached, the document stays as it was and
  // the message appears below the page styles. The next successful change removes the message.
  const applyPageAnimationChange = (part: Partial<PageAnimation>, options?: ChangeOptions) => {
    try {
      design.change(changePageAnimation(document, pageIndex, part), options)
      setErrorMessage('')
    } catch (failure) {
      setErrorMessage(getErrorMessage(failure))
    }
  }
  return (
    <>
      {/* The design may have changed since the animation was enabled, so check it again. */}
      <AnimationObstacles reasons={getAnimationBlockReasons(document)} />
      <div className="qv-animation-desk">
        <AnimationPreviewArea
          playhead={playhead}
          endpoint={isPicking ? picking.endpoint : null}
          onPicked={() => setPicking(null)}
        />
        <div>
          <PageStyles onChange={applyPageAnimationChange} />
          <ActionError onDismiss={() => setErrorMessage('')}>{errorMessage}</ActionError>
          <PageAnimationTiming onChange={applyPageAnimationChange} />
          <ObjectAnimationSection
            onPick={(endpoint) => setPicking(endpoint && { endpoint, document, pageIndex })}
          />
          <DefaultMotionSettings />
        </div>
      </div>
      <SceneOrder onOpen={playhead.pause} />
      <AnimationNextSteps />
    </>
  )
}

function AnimationNextSteps() {
  const { design, prefillChat, busy, core } = useStudio()
  const { document, readOnly } = useAnimationScenes()
  // The saved version of the design. Null while there are unsaved changes, because the assistant
  // can only work on the saved version.
  const saved = useOpenDesignState((state) => (state.saved && !state.dirty ? state.saved : null))
  // Removing the animation only sets `motion` to null. The animation settings stored on pages and
  // objects stay in the document, but the design-wide ones are lost: enabling animation again
  // starts from `DEFAULT_MOTION`.
  return (
    <footer>
      <HintText>Save your changes, then download the animation from Export &amp; share.</HintText>
      <Toolbar>
        <Button
          size="small"
          disabled={busy || !saved}
          onClick={() => saved && prefillChat(createAdCopyPrompt(saved.id, saved.revision))}
        >
          Write copy with Quorvin
        </Button>
        <Button size="small" disabled={busy} onClick={() => openDownloadDialog(core, 'mp4')}>
          Go to Export &amp; share
        </Button>
        <Button
          size="small"
          disabled={readOnly}
          onClick={() => design.change({ ...document, motion: null })}
        >
          Remove animation
        </Button>
      </Toolbar>
      {!saved && <HintText>Save your draft before asking Quorvin to edit it.</HintText>}
    </footer>
  )
}

/**
 * Names the exact revision, which matches what the user sees because the button works only when
 * there are no unsaved changes.
 */
const createAdCopyPrompt = (id: number, revision: number) =>
  `Read Creatives design #${id}, revision ${revision}, including all scenes and my brief. Write and apply concise ad copy appropriate to this template and the approved business details. Keep photo references and motion settings. Preserve labeled placeholders for facts you do not know. Save all edits as one revision; do not export or publish.`
