import { CreativeTaskHeader } from '../../kit/CreativeTaskHeader.tsx'
import { SaveFirstVersion } from '../../kit/SaveFirstVersion.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { DesignFeedbackRequestSection } from '../tasks/DesignFeedbackRequestSection.tsx'
import DesignReview from './DesignReview.tsx'

/** The "Review" section of a design, with the feedback on the displayed version. */
export default function Review() {
  const { ask } = useStudio()
  const { id, viewed, dirty } = useOpenDesignState((state) => ({
    id: state.saved?.id,
    viewed: state.viewedVersion?.revision ?? state.saved?.revision ?? 0,
    dirty: state.dirty,
  }))
  return (
    <>
      <CreativeTaskHeader section="Review" />
      <DesignFeedbackRequestSection />
      {id ? (
        <DesignReview
          key={`${id} ${viewed}`}
          designId={id}
          revision={viewed}
          dirty={dirty}
          onAsk={ask}
        />
      ) : (
        <SaveFirstVersion section="Review" />
      )}
    </>
  )
}
