import { Button, type ButtonProps } from '../../kit/ui/index.ts'

/**
 * Submit button for saving. It stays enabled even while another action is running, because
 * `createSaveQueue` remembers the click and saves afterwards.
 */
export const SaveButton = (props: ButtonProps) => <Button tone="primary" {...props} type="submit" />
