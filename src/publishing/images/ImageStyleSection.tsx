/*
 * Offers the shared image options editor in a newsletter, inside a section that starts collapsed.
 */
import { Section } from '../../kit/ui/index.ts'
import { useNewsletterImageAllowance } from './guidance.ts'
import { ImageOptionsEditor } from './ImageOptionsEditor.tsx'
import type { ImageOptions } from './options.ts'

interface ImageStyleSectionProps {
  value: ImageOptions
  onChange: (options: ImageOptions) => void
  disabled?: boolean
}

/** Collapsed section with the options for images in newsletters. */
export const ImageStyleSection = (props: ImageStyleSectionProps) => (
  <Section title="Image style & Brand Kit" mountOnOpen>
    <NewsletterImageOptions {...props} />
  </Section>
)

/**
 * Separate from the section so that the hook runs when the content is mounted, not while the
 * section is still collapsed. As 24 is more than three, the user can set for which content each
 * image is used.
 */
function NewsletterImageOptions(props: ImageStyleSectionProps) {
  const { guidance, error, loading, refresh } = useNewsletterImageAllowance()
  return (
    <ImageOptionsEditor
      {...props}
      guidance={guidance}
      error={error}
      refreshing={loading}
      onRefresh={refresh}
      maxReferences={24}
    />
  )
}
