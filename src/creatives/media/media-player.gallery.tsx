import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import { useSampleFiles } from '../../kit/gallery/useSampleFiles.ts'
import { StudioMediaPlayer } from './StudioMediaPlayer.tsx'

type SampleProps = Omit<Parameters<typeof StudioMediaPlayer>[0], 'fileId'> & { file: string }

function Sample({ file, ...player }: SampleProps) {
  const [fileId] = useSampleFiles(file) ?? []
  return fileId && <StudioMediaPlayer {...player} fileId={fileId} />
}

export default {
  title: 'Media player',
  examples: {
    Picture: () => <Sample file="harbor-street.webp" kind="image" label="Harbor Street" />,
    Video: () => <Sample file="site-visit.webm" kind="video" label="The site visit" />,
    'One shot of it': () => (
      <Sample
        file="site-visit.webm"
        kind="video"
        label="The second shot"
        seekTo={0.6}
        clipRange={{ start: 0.6, end: 1 }}
      />
    ),
    Recording: () => <Sample file="message-from-dana.wav" kind="audio" label="Message from Dana" />,
  },
} satisfies GalleryEntry
