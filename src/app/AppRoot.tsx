import { Frame } from './layout/Frame.tsx'

export function AppRoot() {
  return <Frame />
}
