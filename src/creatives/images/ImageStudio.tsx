import { MyFiles } from '../../files/index.ts'
import { ActionError, ToolWelcome } from '../../kit/ui/index.ts'
import { IMAGES_WELCOME } from '../intro.ts'
import type { TabProps } from '../panel/defineTab.ts'
import { useStudio } from '../panel/useStudio.ts'
import { ImageWorkspace } from './ImageWorkspace.tsx'
import { useImageStudio } from './useImageStudio.ts'
import './images.css'

/** Lists the user's pictures, and lets them generate new ones. */
export default function ImageStudio({ isShown }: TabProps) {
  const { prefillChat } = useStudio()
  const imageStudio = useImageStudio(isShown)
  // While another tab is displayed, render nothing. This component only stays mounted to follow the
  // progress of a picture that is being generated.
  if (!isShown) return null
  if (imageStudio.navigation.isWorkspaceOpen) return <ImageWorkspace imageStudio={imageStudio} />
  return (
    <>
      <MyFiles
        isOpen
        inPanel
        mediaOnly
        mediaIntro={<ToolWelcome content={IMAGES_WELCOME} />}
        onClose={() => {}}
        onCopyToChat={prefillChat}
        onCreateImage={imageStudio.navigation.startNewImage}
        onReviseImage={imageStudio.navigation.reviseImage}
      />
      <ActionError>{imageStudio.messages.error}</ActionError>
    </>
  )
}
