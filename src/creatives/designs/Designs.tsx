import { useDesign } from '../panel/useStudio.ts'
import { DesignLibrary } from './library/DesignLibrary.tsx'
import { OpenDesignView } from './OpenDesignView.tsx'

/** Shows the open design or, if none is open, the list of saved designs. */
export default function Designs() {
  const isOpen = useDesign(({ document }) => document !== null)
  return isOpen ? <OpenDesignView /> : <DesignLibrary />
}
