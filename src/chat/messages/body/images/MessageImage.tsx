import type { MarkdownImageProps } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'
import { UntrustedImage } from '../../../../kit/ui/index.ts'
import { InlineIcon } from './InlineIcon.tsx'

/** An image in an answer, or an icon that the assistant has inserted into its text. */
export function MessageImage(props: MarkdownImageProps) {
  const [, icon] = /^#qv-icon-([a-z\d-]+)$/i.exec(props.src) ?? []
  return icon ? <InlineIcon name={icon.toLowerCase()} /> : <UntrustedImage {...props} />
}
