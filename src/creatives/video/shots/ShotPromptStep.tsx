/*
 * Asks the AI for a better wording of the user's change request and shows the answer as a proposal
 * to accept or dismiss. The request starts from the edit held in the studio store, while the
 * proposal lives in local state that is dropped when the edit changes. Accepting it writes the
 * prompt into the edit's `direction`, so the suggestion becomes the user's text for the later
 * steps.
 */
import { useActionRunner } from '../../../kit/data/index.ts'
import { Button, HintText, ActionError, Toolbar } from '../../../kit/ui/index.ts'
import { useBriefState, useVideo, useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import type { CheckLengthOrShowError } from './ShotEditor.tsx'
import { requestImprovedShotPrompt, type ShotProposal } from './shotRequests.ts'
import { useShotEdit, useStateUntilEditChanges } from './useEdits.ts'

/**
 * Minimum length of a description for which the AI can suggest a better one. Shorter ones are too
 * vague.
 */
const MIN_CHARACTERS = 3

interface PromptStepProps {
  checkLengthOrShowError: CheckLengthOrShowError
}

/** Suggests a better description of how to change the shot, which the user can accept. */
export function ShotPromptStep({ checkLengthOrShowError }: PromptStepProps) {
  const studio = useVideoStudio()
  const action = useActionRunner()
  const [proposal, setProposal] = useStateUntilEditChanges<ShotProposal>()
  // Surrounding spaces don't count: " ab " has 2 characters after trimming and keeps the button
  // disabled, while "abc" is just enough.
  const isDescribed = useShotEdit(({ direction }) => direction.trim().length >= MIN_CHARACTERS)
  const disabled = useVideo(({ busy, stillPreview }) => busy || Boolean(stillPreview?.pendingSince))
  const dirty = useBriefState((state) => state.dirty)
  // The helper works from the saved Brief and Storyboard, so unsaved changes (`dirty`) would be
  // missing from its answer. The button stays disabled until they are saved.
  const canPreparePrompt = !disabled && !dirty && isDescribed

  const requestPromptProposal = () => {
    // Reads the edit at the moment of the click. The same object is sent with the request and
    // compared afterwards.
    const edit = studio.getState().shotEdit?.current
    if (!edit || !checkLengthOrShowError()) return
    // The answer belongs to the exact edit that was sent. The identity check after the request
    // relies on each change putting a new object in `current`. If the user typed something in the
    // meantime, the error is thrown before `setProposal`, so no suggestion for outdated text
    // appears.
    void action.run('prepare', async () => {
      const newProposal = await requestImprovedShotPrompt(studio, edit)
      if (studio.getState().shotEdit?.current !== edit)
        throw new Error('You edited this shot in the meantime. Prepare its prompt again.')
      setProposal(newProposal)
    })
  }

  return (
    <div className="qv-shot-step">
      <h5>5 · Prepare the edit prompt · optional</h5>
      <HintText>
        The helper uses your change request, marked time range, selected references, saved Brief and
        Storyboard, and neighboring shots. It does not inspect the pixels of newly selected media in
        this step.
      </HintText>
      <Toolbar>
        <Button
          size="small"
          busy={action.busy}
          disabled={!canPreparePrompt}
          onClick={requestPromptProposal}
        >
          {action.busy ? 'Preparing prompt…' : 'Prepare edit prompt'}
        </Button>
      </Toolbar>
      <ActionError>{action.error}</ActionError>
      {proposal && <ShotPromptProposal proposal={proposal} onDone={() => setProposal(null)} />}
    </div>
  )
}

interface ProposalProps {
  proposal: ShotProposal
  onDone: () => void
}

function ShotPromptProposal({ proposal, onDone }: ProposalProps) {
  const studio = useVideoStudio()
  const { prompt, changes, risks, prepared_by } = proposal
  // With `original_request` there is no rewrite to accept, so the proposal offers a single button
  // that closes it and leaves the edit untouched.
  const isOriginalRequest = prepared_by === 'original_request'
  return (
    <div className="qv-shot-proposal qv-shape-container" role="status">
      <strong>
        {isOriginalRequest
          ? 'AI rewrite unavailable · your original request'
          : 'Suggested direction · review before applying'}
      </strong>
      <p>{prompt}</p>
      {changes && <HintText>{changes}</HintText>}
      {risks && <HintText>{risks}</HintText>}
      <Toolbar>
        {isOriginalRequest ? (
          <Button size="small" onClick={onDone}>
            Continue with my description
          </Button>
        ) : (
          <>
            <Button
              size="small"
              // This changes the edit, which also hides the proposal.
              onClick={() =>
                changeEditedShot(studio, { direction: prompt }, { keepsPreview: true })
              }
            >
              Use this prompt
            </Button>
            <Button size="small" tone="quiet" onClick={onDone}>
              Keep my words
            </Button>
          </>
        )}
      </Toolbar>
    </div>
  )
}
