import { Button, type ButtonProps } from '../../kit/ui/index.ts'

/**
 * Submit button for saving. It stays enabled even while something else is running, because
 * `createSaveQueue` remembers the click.
 */
export const SaveButton = (props: ButtonProps) => <Button tone="primary" {...props} type="submit" />
