import { useState } from 'react'
import { useAction } from '../../kit/data/index.ts'
import { loadActiveProjects, type Project } from './fileRequests.ts'

export type Projects = ReturnType<typeof useProjects>

/** The projects that a file can be shared to. They are asked for until there are some. */
export function useProjects() {
  const [list, setList] = useState<readonly Project[]>([])
  const { run, busy } = useAction()
  return {
    list,
    loading: busy,
    load() {
      if (list.length > 0) return
      void run('load', async () => {
        try {
          setList(await loadActiveProjects())
        } catch (failure) {
          console.warn('Failed to load projects:', failure)
        }
      })
    },
  }
}
