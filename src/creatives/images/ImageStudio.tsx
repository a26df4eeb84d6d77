import { MyFiles } from '../../files/index.ts'
import { Refusal, ToolWelcome } from '../../kit/ui/index.ts'
import { IMAGES_WELCOME } from '../intro.ts'
import type { TabProps } from '../panel/defineTab.ts'
import { useStudio } from '../panel/useStudio.ts'
import { ImageWorkspace } from './ImageWorkspace.tsx'
import { useImageStudio } from './useImageStudio.ts'
import './images.css'

/** The user’s pictures, and the making of new ones. */
export default function ImageStudio({ isShown }: TabProps) {
  const { ask } = useStudio()
  const work = useImageStudio(isShown)
  // A picture on its way is followed on other tabs, too.
  if (!isShown) return null
  if (work.isOpen) return <ImageWorkspace work={work} />
  return (
    <>
      <MyFiles
        isOpen
        inPanel
        mediaOnly
        mediaIntro={<ToolWelcome content={IMAGES_WELCOME} />}
        onClose={() => {}}
        onCopyToChat={ask}
        onCreateImage={work.startNewImage}
        onReviseImage={work.reviseImage}
      />
      <Refusal>{work.error}</Refusal>
    </>
  )
}
