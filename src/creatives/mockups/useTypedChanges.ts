import { parseFields, textOf } from '../../lib/read.ts'
import { useKeptText } from '../panel/useKeptText.ts'

/** What is to be changed about one mockup. Each keeps its own words. */
export function useTypedChanges(id: number): [text: string, change: (text: string) => void] {
  const [kept, keep] = useKeptText('mockup changes')
  const { [id]: own, ...others } = parseFields(kept) ?? {}
  const change = (text: string) => {
    const all = text ? { ...others, [id]: text } : others
    keep(Object.keys(all).length > 0 ? JSON.stringify(all) : '')
  }
  return [textOf(own), change]
}
