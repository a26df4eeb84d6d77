/*
 * Plays one tutorial in a large dialog, with the description as the note above an iframe. The
 * video's `youtubeId` becomes the iframe address through `getTutorialPlayerUrl`, and closing is
 * left to the parent.
 */
import { ModalDialog } from '../../../kit/ui/index.ts'
import { isInIosApp, getTutorialPlayerUrl } from './player.ts'
import type { VideoTutorial } from './tutorials.ts'

const PLAYER_PERMISSIONS =
  'accelerometer; autoplay; clipboard-write; encrypted-media; gyroscope; picture-in-picture'

interface TutorialPlayerProps {
  video: VideoTutorial
  onClose: () => void
}

/**
 * `isInIosApp() || undefined` leaves the attribute out elsewhere, because React would write a
 * `false` as the text "false".
 */
export function TutorialPlayer({ video, onClose }: TutorialPlayerProps) {
  return (
    <ModalDialog
      title={video.title}
      note={
        // Focus the description when the dialog opens. If the focus were inside the video player,
        // Escape wouldn't close the dialog.
        <p tabIndex={-1} data-qv-focus-first="">
          {video.description}
        </p>
      }
      size="large"
      closeLabel="Close panel"
      toolGroup="help"
      className="qv-tutorial-player"
      onClose={onClose}
    >
      <iframe
        title={video.title}
        src={getTutorialPlayerUrl(video.youtubeId)}
        allow={PLAYER_PERMISSIONS}
        allowFullScreen
        data-on-ios={isInIosApp() || undefined}
      />
    </ModalDialog>
  )
}
