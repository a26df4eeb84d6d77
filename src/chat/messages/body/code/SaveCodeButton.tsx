/*
 * Renders a button that saves code through an action runner. The runner supplies the error
 * displayed before the button and the busy state, and a successful save shows a check mark for as
 * long as the flash message lasts.
 */
import { useActionRunner, useFlashMessage } from '../../../../kit/data/index.ts'
import { IconButton } from '../../../../kit/ui/index.ts'
import { saveCodeToFiles } from './saveCodeToFiles.ts'
import './save-code.css'

interface SaveCodeButtonProps {
  code: string
  language: string
  title?: string
}

export function SaveCodeButton({ code, language, title }: SaveCodeButtonProps) {
  const [saved, flash] = useFlashMessage(3000)
  const action = useActionRunner()
  const saveToFiles = async () => {
    // `saveCodeToFiles` resolves without a value, so success has to be read from what `run`
    // returns.
    const isSaved = await action.run('save', () =>
      saveCodeToFiles({ content: code, language, title }),
    )
    if (isSaved) flash('Saved!')
  }
  return (
    <>
      {action.error && (
        <span role="alert" className="qv-save-code-error">
          {action.error}
        </span>
      )}
      <IconButton
        icon={saved ? 'check' : 'save'}
        label="Save to Files"
        title={saved ?? 'Save to Files'}
        busy={action.busy}
        onClick={() => void saveToFiles()}
      />
    </>
  )
}
