import { Button, Section, TextAreaField, TextField, Toolbar } from '../../../kit/ui/index.ts'
import type { VideoScene } from '../project.ts'
import { useProject, useVideo, useVideoStudio } from '../useVideo.ts'

interface PlanningSceneCardProps {
  /** From 0. */
  place: number
}

/** One planned scene. */
export function PlanningSceneCard({ place }: PlanningSceneCardProps) {
  const studio = useVideoStudio()
  const resting = useVideo((state) => state.resting)
  const { visual = '', copy = '' } = useProject(({ scenes }) => ({ ...scenes[place] }))
  const change = (part: Partial<VideoScene>) =>
    studio.change((project) => ({
      ...project,
      scenes: project.scenes.map((scene, at) => (at === place ? { ...scene, ...part } : scene)),
    }))
  const remove = () =>
    studio.change((project) => ({
      ...project,
      scenes: project.scenes.filter((_, at) => at !== place),
    }))
  return (
    <Section
      title={`Scene ${place + 1}`}
      hint={visual.slice(0, 115) || 'Describe this scene'}
      initiallyOpen={visual === ''}
    >
      <TextAreaField
        label="Scene direction"
        aria-label={`Beat ${place + 1} visual`}
        field={`video_scene_${place}`}
        rows={8}
        maxLength={1000}
        disabled={resting}
        value={visual}
        onChange={(value) => change({ visual: value })}
      />
      <TextField
        label="On-screen copy"
        aria-label={`Beat ${place + 1} copy`}
        field={`video_copy_${place}`}
        maxLength={1000}
        disabled={resting}
        value={copy}
        onChange={(value) => change({ copy: value })}
      />
      <Toolbar>
        <Button size="small" tone="quiet" disabled={resting} onClick={remove}>
          Remove scene
        </Button>
      </Toolbar>
    </Section>
  )
}
