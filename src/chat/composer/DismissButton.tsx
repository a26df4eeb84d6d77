import { IconButton, type IconButtonProps } from '../../kit/ui/controls/IconButton.tsx'
import { useComposerStore } from './useComposer.ts'

interface DismissButtonProps extends Omit<IconButtonProps, 'icon' | 'onClick'> {
  onDismiss: () => void
}

/**
 * Close button of a notice or file above the text field. When it is pressed by keyboard, focus
 * moves to the text field, because the button disappears.
 */
export function DismissButton({ onDismiss, ...rest }: DismissButtonProps) {
  const composer = useComposerStore()
  return (
    <IconButton
      {...rest}
      icon="close"
      onClick={({ detail }) => {
        onDismiss()
        if (detail === 0) composer.focusTextField()
      }}
    />
  )
}
