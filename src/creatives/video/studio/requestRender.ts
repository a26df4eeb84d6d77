/*
 * Turns the current draft into a render plan: it saves the brief, confirms its revision, prepares
 * the conversation, loads the renders, and then either shows an existing render or posts to
 * `videos/preview`. `isSame` is checked between these steps, so a late answer doesn't change the
 * studio once another brief is open. The return value is true only if the answer contained a
 * render.
 */
import { isUsedUp, withMessage } from '../../../lib/http.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { fieldsOf, textOf } from '../../../lib/read.ts'
import { planRequest, type RenderCall } from '../planRequest.ts'
import { hasEnded, readRender } from '../renders.ts'
import { confirmRevision, forwardEvent, prepareConversation, questionIn } from './conversation.ts'
import { BRIEFLY, type VideoStudioCore } from './createVideoStudio.ts'
import { loadRenders, refreshRenders, showRender } from './loadRenders.ts'
import { ensureSaved } from './saveBrief.ts'

/**
 * Requests the plan for a version and returns whether a plan exists. Nothing is generated until the
 * user confirms the plan.
 */
export async function requestRender(
  studio: VideoStudioCore,
  call: RenderCall = {},
): Promise<boolean> {
  const { busy, options } = studio.getState()
  const { draft, saved: known, dirty } = studio.brief.store.getState()
  if (!draft || busy || !options?.generate_authorization_version) return false
  if (call.lipSync && (!call.resume || !known || dirty || !options.lip_sync_redo_version)) {
    studio.tell('Save or discard your draft before comparing lip sync.', 'warning')
    return false
  }
  const hasPlan = await studio.runExclusive(async (isSame) => {
    // Saving happens outside the `try`, so an error from it is passed on without the `AGAIN` hint.
    const typed = await ensureSaved(studio)
    studio.set({ preparingSince: Date.now(), question: null })
    try {
      return await prepare(typed, isSame)
    } catch (failure) {
      throw isUsedUp(failure) ? failure : withMessage(failure, `${messageOf(failure)} ${AGAIN}`)
    } finally {
      // Skipped after a switch to another brief, whose own `preparingSince` must not be cleared.
      if (isSame()) studio.set({ preparingSince: null })
    }
  })
  return hasPlan ?? false

  async function prepare(typed: Awaited<ReturnType<typeof ensureSaved>>, isSame: () => boolean) {
    const saved = await confirmRevision(studio, typed)
    // Once `isSame()` is false, this and the next line give false without sending their requests,
    // and the check below then ends the function.
    const thread_id = isSame() && (await prepareConversation(studio, saved))
    const renders = isSame() && (await loadRenders(studio))
    // The second `isSame()` covers a switch while the renders were loading. `options` is tested
    // again because TypeScript doesn't carry the earlier check into this nested function.
    if (!renders || !isSame() || !options) return false
    const planned = planRequest(call, saved, renders, options)
    if ('show' in planned) {
      showRender(studio, planned.show)
      studio.tell(planned.notice, 'warning')
      return false
    }
    if (planned.notice) studio.tell(planned.notice)
    const answer = await studio.once.add({
      path: 'videos/preview',
      takesLong: true,
      // An answer with `success: false` and a conversation is accepted, because the assistant's
      // question is a usable result. With neither a render nor a conversation, only an explicit
      // `success: false` is rejected; a missing `success` passes.
      accept: ({ render, conversation, success }) =>
        Boolean(render ?? conversation) || success !== false,
      body: { ...planned.body, thread_id, selected_model: studio.getEnvironment().model },
      // A new revision or a finished version leads to a new request. A retry of the old request
      // would return an outdated plan.
      about: [planned.body, renders.find(hasEnded)?.id],
      read: fieldsOf,
    })
    const render = answer['render'] ? readRender(answer['render']) : undefined
    if (!isSame()) return false
    if (render) {
      showRender(studio, render)
      const { clipShot } = planned
      // With `clipShot` 2, the state gets shot 2, `clipOnly` true and an `awaitedClip` for shot 2
      // of this render. Without `clipShot`, it gets null, false and null, which clears an earlier
      // selection.
      studio.set({
        shot: clipShot ?? null,
        clipOnly: clipShot !== undefined,
        sourceClip: null,
        awaitedClip: clipShot === undefined ? null : { render: render.id, shot: clipShot },
      })
      void refreshRenders(studio)
    }
    // A plan clears the question, so an answer with both a render and a conversation doesn't leave
    // one open.
    const question = render ? null : questionIn(answer['conversation'])
    studio.set({ question })
    // The plan is visible, so the notice disappears after a short time, unless its message isn't
    // shown anywhere else.
    const isSeen = !planned.notice && render && !answer['conversation']
    // `filter(Boolean)` drops an absent notice, so the text doesn't start with a stray space.
    const words = [planned.notice, wordsOf(answer, Boolean(render))].filter(Boolean).join(' ')
    studio.tell(words, 'info', isSeen ? BRIEFLY : undefined)
    forwardEvent(studio, answer['conversation'])
    return Boolean(render)
  }
}

/**
 * A conversation takes precedence over `message`, which is used only without one; an empty
 * `message` falls back to the last text.
 */
const wordsOf = ({ conversation, message }: Record<string, unknown>, hasRender: boolean): string =>
  conversation
    ? hasRender
      ? 'See the update in your conversation.'
      : 'Quorvin has a question in your conversation.'
    : textOf(message) || 'Check Generated videos for the current status.'

const AGAIN =
  'You can click Generate again. Quorvin will check the saved brief and render history before submitting another request.'
