/*
 * Arranges the simple video form as four collapsible steps, from idea through sound and size to
 * review. `useOpenStep` owns which step is open, and the steps only report clicks to it and
 * display its answer. A header click toggles a step, while a Continue button opens the next one
 * and scrolls to it. The summary in a header keeps a step's settings readable when it is
 * collapsed.
 */
import { ChevronRight } from 'lucide-react'
import { useRef, type ReactNode } from 'react'
import { ControlledDetails } from '../../../kit/motion/index.ts'
import { Button, Toolbar, useOpenSectionOnRequest } from '../../../kit/ui/index.ts'
import { BriefSummary } from './fields.tsx'
import { SimpleVideoGenerationStep } from './SimpleVideoGenerationStep.tsx'
import { SimpleVideoIdeaFields } from './SimpleVideoIdeaFields.tsx'
import { SimpleVideoSizeFields } from './SimpleVideoSizeFields.tsx'
import { SimpleVideoSoundFields } from './SimpleVideoSoundFields.tsx'
import {
  getSoundStepSummary,
  getSizeStepSummary,
  getIdeaStepSummary,
} from './simpleVideoSummaries.ts'
import { useOpenStep } from './useOpenStep.ts'

/** Form for creating a video in four steps. Only one step is expanded at a time. */
export function SimpleVideoSteps() {
  // The same step ids are used for the toggle props, the Continue buttons and the scroll signals,
  // so renaming one means changing all three. The first step gets no scroll signal, because no
  // Continue button leads to it.
  const { getStepToggleProps, openAndScrollToStep, scrollSignals } = useOpenStep()
  return (
    <section className="qv-video-steps" aria-label="Simple video steps">
      <CollapsibleStep
        {...getStepToggleProps('idea')}
        title="1. Your idea"
        hint={<BriefSummary getText={getIdeaStepSummary} />}
      >
        <SimpleVideoIdeaFields />
        <NextStepButton onClick={() => openAndScrollToStep('sound')}>
          Continue to sound
        </NextStepButton>
      </CollapsibleStep>
      <CollapsibleStep
        {...getStepToggleProps('sound')}
        title="2. Sound"
        hint={<BriefSummary getText={getSoundStepSummary} />}
        scrollSignal={scrollSignals.sound}
      >
        <SimpleVideoSoundFields />
        <NextStepButton onClick={() => openAndScrollToStep('size')}>
          Continue to size & length
        </NextStepButton>
      </CollapsibleStep>
      <CollapsibleStep
        {...getStepToggleProps('size')}
        title="3. Size & length"
        hint={<BriefSummary getText={getSizeStepSummary} />}
        scrollSignal={scrollSignals.size}
      >
        <SimpleVideoSizeFields />
        <NextStepButton onClick={() => openAndScrollToStep('review')}>
          Continue to review
        </NextStepButton>
      </CollapsibleStep>
      <CollapsibleStep
        {...getStepToggleProps('review')}
        title="4. Preview & generate"
        hint="Still preview, short test or full video"
        scrollSignal={scrollSignals.review}
      >
        <SimpleVideoGenerationStep />
      </CollapsibleStep>
    </section>
  )
}

interface StepProps {
  title: string
  hint: ReactNode
  /**
   * `isOpen` and `onToggle` are required and come from the spread of `getStepToggleProps`. A step
   * holds no open state of its own.
   */
  isOpen: boolean
  onToggle: () => void
  /** The step scrolls into view each time this number increases. */
  scrollSignal?: number
  children: ReactNode
}

function CollapsibleStep({ title, hint, isOpen, onToggle, scrollSignal, children }: StepProps) {
  // The ref is on the outer div, so the element handed to the scroll hook contains the header as
  // well as the body.
  const box = useRef<HTMLDivElement>(null)
  useOpenSectionOnRequest(scrollSignal, box, () => {
    // `useOpenStep` has already opened the step. It only has to scroll into view.
  })
  return (
    <div ref={box}>
      <ControlledDetails
        className="qv-section qv-section-folds qv-shape-container"
        data-panel-section={title}
        open={isOpen}
      >
        <summary
          className="qv-section-title"
          onClick={(event) => {
            // A click on a summary makes the browser toggle its details element by itself. Without
            // this call, the element could change on its own and no longer match `isOpen`.
            event.preventDefault()
            onToggle()
          }}
        >
          <span>{title}</span>
          <small>{hint}</small>
          <ChevronRight size={16} strokeWidth={1.8} aria-hidden="true" />
        </summary>
        <div className="qv-section-body">{children}</div>
      </ControlledDetails>
    </div>
  )
}

/**
 * Gives the first three steps the same Continue button. The last step has none, since its content
 * holds the generate button.
 */
const NextStepButton = ({ onClick, children }: { onClick: () => void; children: ReactNode }) => (
  <Toolbar>
    <Button onClick={onClick}>{children}</Button>
  </Toolbar>
)
