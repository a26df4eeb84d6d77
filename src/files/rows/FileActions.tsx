import { useState } from 'react'
import { renderIcon } from '../../kit/icons/index.ts'
import { Button, IconButton, ServiceDownload, type ButtonProps } from '../../kit/ui/index.ts'
import type { FileRecord } from '../fileRecord.ts'
import type { FileAction } from './getFileActions.tsx'
import { ShareToProjectMenu } from './ShareToProjectMenu.tsx'
import type { FileOperations } from './useFileOperations.ts'

interface FileActionsProps {
  file: FileRecord
  actions: readonly FileAction[]
  operations: FileOperations
}

/** The actions for a file, as a row of icons. */
export const FileActions = ({ actions, ...rest }: FileActionsProps) =>
  actions.map((action) => (
    <FileActionButton key={action.title} action={action} showsText={false} {...rest} />
  ))

interface FileActionListProps extends FileActionsProps {
  /** Called with the file action that the user has chosen, before it runs. */
  onChoose?: (action: FileAction) => void
}

/** The actions for a file as buttons with text, for menus and dialogs. */
export const FileActionList = ({ actions, ...rest }: FileActionListProps) => (
  <div className="qv-file-actions" role="group" aria-label="File actions">
    {actions.map((action) => (
      <FileActionButton key={action.title} action={action} showsText {...rest} />
    ))}
  </div>
)

interface ActionControlProps extends Omit<FileActionListProps, 'actions'> {
  action: FileAction
  showsText: boolean
}

function FileActionButton({ action, file, operations, showsText, onChoose }: ActionControlProps) {
  const { command, title, label } = action
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isSharing, setSharing] = useState(false)
  const icon = action.risk ? <RiskIcon action={action} risk={action.risk} /> : action.icon

  if (command !== 'share' && 'download' in command)
    return (
      <ServiceDownload
        href={command.download}
        tone="quiet"
        {...(showsText ? { size: 'small' } : { className: 'qv-icon-action' })}
        title={title}
        aria-label={label}
        onClick={() => onChoose?.(action)}
      >
        {showsText && title}
      </ServiceDownload>
    )

  const control: ButtonProps = {
    disabled: action.disabled ?? false,
    busy: action.busy ?? false,
    hidesRow: action.hidesRow ?? false,
    title,
    onClick() {
      if (command === 'share') return setSharing(!isSharing)
      onChoose?.(action)
      command.select()
    },
    ...(command === 'share' && { 'aria-haspopup': 'menu', 'aria-expanded': isSharing }),
    ...action.dataAttributes,
  }
  return (
    <>
      {showsText ? (
        <Button {...control} ref={setButton} tone="quiet" size="small" icon={icon}>
          {title}
        </Button>
      ) : (
        <IconButton {...control} ref={setButton} icon={icon} label={label} title={title} />
      )}
      {isSharing && (
        <ShareToProjectMenu
          anchor={button}
          onClose={() => setSharing(false)}
          onChoose={(project) => {
            onChoose?.(action)
            void operations.share(file, project)
          }}
        />
      )}
    </>
  )
}

const RiskIcon = ({ action, risk }: { action: FileAction; risk: string }) => (
  <span className="qv-file-risk" data-risk={risk}>
    {renderIcon(action.icon)}
    <i role="img" aria-label={`${risk} risk`} />
  </span>
)
