import { IconButton, type IconButtonProps } from '../../kit/ui/controls/IconButton.tsx'
import { useComposerStore } from './useComposer.ts'

interface DismissButtonProps extends Omit<IconButtonProps, 'icon' | 'onClick'> {
  onDismiss: () => void
}

/** Takes away something above the field. Who pressed a key goes on there: the button is gone. */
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
