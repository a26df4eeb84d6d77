import { useFlash } from '../../../../kit/data/index.ts'
import { IconButton } from '../../../../kit/ui/index.ts'
import { saveCode } from './saveCode.ts'

interface SaveCodeButtonProps {
  code: string
  language: string
  title?: string
}

export function SaveCodeButton({ code, language, title }: SaveCodeButtonProps) {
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
