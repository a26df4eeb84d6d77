import { useDesign } from '../panel/useStudio.ts'
import { DesignLibrary } from './library/DesignLibrary.tsx'
import { OpenDesign } from './OpenDesign.tsx'

/** The saved designs, or the one that is open. */
export default function Designs() {
  const isOpen = useDesign(({ document }) => document !== null)
  return isOpen ? <OpenDesign /> : <DesignLibrary />
}
