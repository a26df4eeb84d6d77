import { useActionRunner } from '../../../kit/data/index.ts'
import { IconButton } from '../../../kit/ui/index.ts'
import { useHome } from '../../useHome.ts'
import { getSectionsOfModule } from '../sections.ts'
import { useModule } from './useModule.ts'

/** Button that reloads the data of a dashboard module. Errors are shown above all modules. */
export function RefreshModuleButton() {
  const { name, title, refreshesItself } = useModule()
  const { dashboard } = useHome()
  const { run, busy } = useActionRunner()
  if (refreshesItself) return null
  return (
    <IconButton
      className="qv-module-refresh"
      icon="refresh"
      label={`Refresh saved ${title}`}
      busy={busy}
      onClick={() => void run('refresh', () => dashboard.refresh(getSectionsOfModule(name)))}
    />
  )
}
