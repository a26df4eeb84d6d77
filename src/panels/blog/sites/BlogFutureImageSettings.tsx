import { useState } from 'react'
import { HelpTrigger, HintText, Section } from '../../../kit/ui/index.ts'
import {
  defaultImageOptions,
  ImageFormatSelect,
  ImageOptionsEditor,
  useSiteImageAllowance,
  type ImageOptions,
} from '../../../publishing/index.ts'

interface BlogFutureImageSettingsProps {
  siteId: number | string
  /** The image settings of the site. Null if it has none of its own yet. */
  value: ImageOptions | null
  onChange: (options: ImageOptions) => void
  disabled: boolean
  onBusyChange: (busy: boolean) => void
}

/** Settings for the images that the service generates for a site's future blog posts. */
export function BlogFutureImageSettings(props: BlogFutureImageSettingsProps) {
  const { siteId, onChange, disabled, onBusyChange } = props
  const [isOpen, setOpen] = useState(false)
  const [isBusy, setBusy] = useState(false)
  const { guidance, error, loading, refresh } = useSiteImageAllowance(siteId, isOpen)
  const value = { ...defaultImageOptions(), ...props.value }
  return (
    <Section
      title="Images for future blog posts"
      mountOnOpen
      onOpen={() => setOpen(true)}
      onClose={() => setOpen(false)}
    >
      <HintText as="div">
        Used when a new post requests an AI image.
        <HelpTrigger variant="assistant-help" title="Future blog images">
          <p>
            These settings apply to new images for scheduled posts and editorial programs. Saving
            them won’t generate anything or change existing articles or images.
          </p>
          <p>
            Choose a Brand Kit, describe the look you want, and add examples if you like. Posts set
            to “No image” won’t get one.
          </p>
        </HelpTrigger>
      </HintText>
      <ImageOptionsEditor
        value={value}
        onChange={onChange}
        guidance={guidance}
        error={error}
        refreshing={loading}
        onRefresh={refresh}
        maxReferences={24}
        disabled={disabled}
        onBusyChange={(busy) => {
          setBusy(busy)
          onBusyChange(busy)
        }}
      />
      <ImageFormatSelect
        value={value.image_format}
        disabled={disabled || isBusy}
        onChange={(image_format) => onChange({ ...value, image_format })}
      />
    </Section>
  )
}
