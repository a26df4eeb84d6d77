import { useState } from 'react'
import { Button, DialogFooter, ModalDialog, SelectField } from '../../kit/ui/index.ts'
import type { ImageFormat } from './options.ts'
import type { SiteProvider } from './sites.ts'
import './images.css'

interface ImageFormatSelectProps {
  value: ImageFormat
  onChange: (format: ImageFormat) => void
  disabled?: boolean
  provider?: SiteProvider
}

const FORMATS = [
  { value: 'original', label: 'Original — unchanged file' },
  { value: 'jpeg', label: 'JPEG — best for photos' },
  { value: 'png', label: 'PNG — keeps transparency' },
] as const

/** Field for selecting the file format in which an image is sent to a website. */
export function ImageFormatSelect(props: ImageFormatSelectProps) {
  const { value, onChange, disabled = false, provider = 'wordpress' } = props
  const [isHelpOpen, setHelpOpen] = useState(false)
  const isWordPress = provider === 'wordpress'
  return (
    <div className="qv-image-format">
      <SelectField
        label={`Format to send to ${isWordPress ? 'WordPress' : 'your site'}`}
        value={value}
        options={FORMATS}
        disabled={disabled}
        onChange={onChange}
      />
      {isWordPress && (
        <Button tone="quiet" size="small" disabled={disabled} onClick={() => setHelpOpen(true)}>
          Having issues?
        </Button>
      )}
      {isHelpOpen && <FormatHelp format={value} onClose={() => setHelpOpen(false)} />}
    </div>
  )
}

const COPY_NOTE =
  'A new upload copy is prepared without AI generation. The original stays unchanged.'

const FORMAT_HELP: Partial<Record<ImageFormat, string>> = {
  jpeg: `${COPY_NOTE} JPEG uses a white background for transparent areas and may slightly reduce image quality.`,
  png: `${COPY_NOTE} PNG preserves transparency; the file may be larger.`,
}

const FormatHelp = ({ format, onClose }: { format: ImageFormat; onClose: () => void }) => (
  <ModalDialog title="Image format help" size="small" onClose={onClose}>
    <div className="qv-image-format-help">
      {FORMAT_HELP[format] && <p className="qv-image-note">{FORMAT_HELP[format]}</p>}
      <p>
        Some WordPress plugins and third-party frameworks handle image formats differently. They can
        reject a valid image or mistake a PNG or JPEG for an SVG.
      </p>
      <p>
        Try JPEG for photos and event artwork, or PNG when you need transparency. Selecting a format
        prepares a fresh copy and does not generate a new image.
      </p>
      <p>
        If an earlier attempt may have partly succeeded, check WordPress Media and the page, post or
        event before submitting again. Changing formats does not resolve an uncertain earlier
        upload. If both formats fail, share the error and reference with support.
      </p>
    </div>
    <DialogFooter>
      <Button tone="primary" onClick={onClose} data-qv-focus-first="">
        Got it
      </Button>
    </DialogFooter>
  </ModalDialog>
)
