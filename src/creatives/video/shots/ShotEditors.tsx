import type { VideoRender } from '../renders.ts'

interface ShotEditorsProps {
  render: VideoRender
}

/** The editor of a shot or of the timeline, while one of them is open for this version. */
export const ShotEditors = (_: ShotEditorsProps) => null
