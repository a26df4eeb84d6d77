import { VisualFeedback } from '../tasks/VisualFeedback.tsx'

/** What others think of the design. */
export default function Review() {
  return <VisualFeedback />
}
