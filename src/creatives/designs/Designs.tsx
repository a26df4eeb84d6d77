import { useDesign } from '../panel/useStudio.ts'
import { DesignLibrary } from './library/DesignLibrary.tsx'
import { OpenDesign } from './OpenDesign.tsx'

/** The open design, or else the list of saved designs. */
export default function Designs() {
  const isOpen = useDesign(({ document }) => document !== null)
  return isOpen ? <OpenDesign /> : <DesignLibrary />
}
