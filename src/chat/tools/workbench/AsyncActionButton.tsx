import { useState } from 'react'
import { Button, type ButtonProps } from '../../../kit/ui/index.ts'

interface WorkButtonProps extends Omit<ButtonProps, 'onClick' | 'busy'> {
  /** Whether another action is running. */
  disabled: boolean
  onPress: () => Promise<void>
}

/**
 * A button that displays the progress of its own action and keeps focus. It's disabled while
 * another action is running.
 */
export function AsyncActionButton({ disabled, onPress, ...rest }: WorkButtonProps) {
  const [isRunning, setRunning] = useState(false)
  const handleClick = async () => {
    setRunning(true)
    await onPress()
    setRunning(false)
  }
  return (
    <Button
      size="small"
      {...rest}
      busy={isRunning}
      disabled={disabled && !isRunning}
      onClick={() => void handleClick()}
    />
  )
}
