import { IconButton, type IconButtonProps } from '../../kit/ui/index.ts'
import './voice-control.css'

/** A button of the composer that has to do with speaking; `data-state` gives it its colour. */
export const VoiceControl = (props: IconButtonProps) => (
  <IconButton {...props} className="qv-voice-control qv-shape-composer-control" />
)
