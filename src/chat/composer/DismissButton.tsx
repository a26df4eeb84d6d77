import { IconButton, type IconButtonProps } from '../../kit/ui/controls/IconButton.tsx'
import { useComposerStore } from './useComposer.ts'

interface DismissButtonProps extends Omit<IconButtonProps, 'icon' | 'onClick'> {
  onDismiss: () => void
}

/**
 * Removes something above the text field. After a click by keyboard, focus moves to the text field,
 * because this button disappears.
 */
export function DismissButton({ onDismiss, ...rest }: DismissButtonProps) {
  const composer = useComposerStore()
  return (
    <IconButton
      {...rest}
      icon="close"
      onClick={({ detail }) => {
        onDismiss()
        if (detail === 0) composer.focus()
      }}
    />
  )
}
