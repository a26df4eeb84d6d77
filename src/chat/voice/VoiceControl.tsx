import { IconButton, type IconButtonProps } from '../../kit/ui/index.ts'
import './voice-control.css'

/** A button of the composer for voice features. Its color depends on `data-state`. */
export const VoiceControl = (props: IconButtonProps) => (
  <IconButton {...props} className="qv-voice-control qv-shape-composer-control" />
)
