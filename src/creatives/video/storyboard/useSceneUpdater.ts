import type { VideoScene } from '../project.ts'
import { useVideoStudio } from '../useVideo.ts'

/** Returns a function that changes one planned scene of the brief. */
export function useSceneUpdater(index: number) {
  const studio = useVideoStudio()
  return (update: (scene: VideoScene) => VideoScene) =>
    studio.changeDraft((project) => ({
      ...project,
      scenes: project.scenes.map((scene, at) => (at === index ? update(scene) : scene)),
    }))
}
