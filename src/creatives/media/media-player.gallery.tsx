import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import { StudioMediaPlayer } from './StudioMediaPlayer.tsx'

export default {
  title: 'Media player',
  examples: {
    Picture: () => <StudioMediaPlayer fileId={7} kind="image" label="The roof before" />,
    Video: () => <StudioMediaPlayer fileId={8} kind="video" label="Harbor Street" />,
    'One shot of it': () => (
      <StudioMediaPlayer
        fileId={8}
        kind="video"
        label="The second shot"
        seekTo={0.6}
        clipRange={{ start: 0.6, end: 1 }}
      />
    ),
    Recording: () => <StudioMediaPlayer fileId={9} kind="audio" label="Message from Dana" />,
  },
} satisfies GalleryEntry
