import { SegmentedControlField } from '../../../kit/ui/index.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { CompletedMovieStoryboard } from './CompletedMovieStoryboard.tsx'
import { PlanningStoryboard } from './PlanningStoryboard.tsx'
import './storyboard.css'

const VIEWS = [
  { value: 'video', label: 'Current video storyboard' },
  { value: 'plan', label: 'Planning storyboard' },
] as const

/**
 * The storyboard of a video: either the shots of the finished movie or the scenes that the user has
 * planned.
 */
export function StoryboardTab() {
  const studio = useVideoStudio()
  const storyboard = useVideo((state) => state.storyboard)
  return (
    <>
      <SegmentedControlField
        label="Storyboard"
        hideLabel
        value={storyboard}
        onChange={(next) => studio.setState({ storyboard: next })}
        options={VIEWS}
      />
      {storyboard === 'video' ? <CompletedMovieStoryboard /> : <PlanningStoryboard />}
    </>
  )
}
