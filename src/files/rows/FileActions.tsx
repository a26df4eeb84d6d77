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

interface FileActionButtonProps extends Omit<FileActionListProps, 'actions'> {
  action: FileAction
  showsText: boolean
}

function FileActionButton(props: FileActionButtonProps) {
  const { action, file, operations, showsText, onChoose } = props
  const { command, title, label } = action
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isShareMenuOpen, setShareMenuOpen] = useState(false)

  if ('downloadUrl' in command)
    return (
      <ServiceDownload
        href={command.downloadUrl}
        tone="quiet"
        {...(showsText ? { size: 'small' } : { className: 'qv-icon-action' })}
        title={title}
        aria-label={label}
        onClick={() => onChoose?.(action)}
      >
        {showsText && title}
      </ServiceDownload>
    )

  const opensShareMenu = 'opensShareMenu' in command
  const icon = action.risk ? <RiskIcon action={action} risk={action.risk} /> : action.icon
  const buttonProps: ButtonProps = {
    disabled: action.disabled ?? false,
    busy: action.busy ?? false,
    hidesRow: action.hidesRow ?? false,
    title,
    onClick() {
      if (opensShareMenu) return setShareMenuOpen(!isShareMenuOpen)
      onChoose?.(action)
      command.select()
    },
    ...(opensShareMenu && { 'aria-haspopup': 'menu', 'aria-expanded': isShareMenuOpen }),
    ...action.dataAttributes,
  }
  return (
    <>
      {showsText ? (
        <Button {...buttonProps} ref={setButton} tone="quiet" size="small" icon={icon}>
          {title}
        </Button>
      ) : (
        <IconButton {...buttonProps} ref={setButton} icon={icon} label={label} title={title} />
      )}
      {isShareMenuOpen && (
        <ShareToProjectMenu
          anchor={button}
          onClose={() => setShareMenuOpen(false)}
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
