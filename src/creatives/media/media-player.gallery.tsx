import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import { StudioMediaPlayer } from './StudioMediaPlayer.tsx'

export default {
  title: 'Media player',
  examples: {
    Picture: () => <StudioMediaPlayer fileId={7} kind="image" label="The roof before" />,
    Video: () => <StudioMediaPlayer fileId={8} kind="video" label="Harbor Street" />,
    Recording: () => <StudioMediaPlayer fileId={9} kind="audio" label="Message from Dana" />,
  },
} satisfies GalleryEntry
