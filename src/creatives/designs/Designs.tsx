import { useDesign } from '../panel/useStudio.ts'
import { DesignLibrary } from './library/DesignLibrary.tsx'
import { OpenDesignView } from './OpenDesignView.tsx'

/** The open design, or else the list of saved designs. */
export default function Designs() {
  const isOpen = useDesign(({ document }) => document !== null)
  return isOpen ? <OpenDesignView /> : <DesignLibrary />
}
