/*
 * Renders a button that saves code through `saveCode` and swaps its icon for a check mark while
 * the flash message lasts. `saveCode` reports a failure as false, so the message appears only
 * after a successful save.
 */
import { useFlash } from '../../../../kit/data/index.ts'
import { IconButton } from '../../../../kit/ui/index.ts'
import { saveCode } from './saveCode.ts'

interface SaveCodeProps {
  code: string
  language: string
  /** Names the file when the code has too few words for it. */
  title?: string
}

export function SaveCode({ code, language, title = language || 'code' }: SaveCodeProps) {
  const [saved, flash] = useFlash(3000)
  const save = async () => {
    if (await saveCode({ content: code, language, title })) flash('Saved!')
  }
  return (
    <IconButton
      icon={saved ? 'check' : 'save'}
      label="Save to Files"
      title={saved ?? 'Save to Files'}
      onClick={() => void save()}
    />
  )
}
