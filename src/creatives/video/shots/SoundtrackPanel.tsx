import type { VideoRender } from '../renders.ts'

interface SoundtrackPanelProps {
  render: VideoRender
}

/** Another soundtrack for this movie. */
export const SoundtrackPanel = (_: SoundtrackPanelProps) => null
