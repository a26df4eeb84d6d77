import { Copy } from 'lucide-react'
import { useCopyToClipboard } from '../../data/useCopyToClipboard.ts'
import { IconButton, type IconButtonProps } from './IconButton.tsx'

interface CopyButtonProps extends Omit<IconButtonProps, 'icon' | 'label' | 'onClick'> {
  text: string
  /** Accessible name and tooltip of the button, which say what is copied, such as "Copy link". */
  label?: string
}

/** An icon button that copies a text. For a button with text, use `useCopyToClipboard`. */
export function CopyButton({ text, label = 'Copy', ...rest }: CopyButtonProps) {
  const { result, resultIcon, copy } = useCopyToClipboard()
  return (
    <IconButton
      {...rest}
      icon={resultIcon ?? <Copy />}
      label={result ?? label}
      onClick={() => void copy(text)}
    />
  )
}
CopyButton.displayName = 'CopyButton'
