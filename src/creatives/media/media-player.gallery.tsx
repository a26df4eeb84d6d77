import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import { useSampleFileIds } from '../../kit/gallery/useSampleFileIds.ts'
import { ReferenceFileThumb } from './ReferenceFileThumb.tsx'
import { StudioMediaPlayer } from './StudioMediaPlayer.tsx'
import { VideoPosterFrame } from './VideoPosterFrame.tsx'

type SampleProps = Omit<Parameters<typeof StudioMediaPlayer>[0], 'fileId'> & { file: string }

function PlayerSample({ file, ...player }: SampleProps) {
  const [fileId] = useSampleFileIds(file) ?? []
  return fileId && <StudioMediaPlayer {...player} fileId={fileId} />
}

function ThumbnailSamples() {
  const [video, picture] = useSampleFileIds('site-visit.webm', 'harbor-street.webp') ?? []
  if (!video || !picture) return null
  return (
    <div style={{ display: 'flex', gap: 8, height: 90 }}>
      <VideoPosterFrame fileId={video} label="The site visit" />
      <ReferenceFileThumb fileId={picture} mime="image/webp" name="Harbor Street" />
    </div>
  )
}

export default {
  title: 'Media player',
  examples: {
    Picture: () => <PlayerSample file="harbor-street.webp" kind="image" label="Harbor Street" />,
    Video: () => <PlayerSample file="site-visit.webm" kind="video" label="The site visit" />,
    'One shot of it': () => (
      <PlayerSample
        file="site-visit.webm"
        kind="video"
        label="The second shot"
        seekTo={0.6}
        clipRange={{ start: 0.6, end: 1 }}
      />
    ),
    'A frame of it, once it is seen': () => <ThumbnailSamples />,
    Recording: () => (
      <PlayerSample file="message-from-dana.wav" kind="audio" label="Message from Dana" />
    ),
  },
} satisfies GalleryEntry
