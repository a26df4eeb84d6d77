import { Pause, Play } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { prefersReducedMotion } from '../../kit/motion/index.ts'
import { Button } from '../../kit/ui/index.ts'
import { getPages } from '../document/pages.ts'
import type { CreativeDocument } from '../document/records.ts'
import { animationSeconds, DEFAULT_MOTION } from '../motion/scenes.ts'
import { AnimatedDesignFrame } from './AnimatedPageFrame.tsx'
import { createAnimationPlayhead } from './playhead.ts'
import './card-art.css'

interface AnimationPreviewPlayerProps {
  document: CreativeDocument
  /**
   * Adds a "Play" button. Without it, the animation plays while the pointer is on the preview or on
   * the card around it, or while one of them is focused.
   */
  controls?: boolean
}

/**
 * Time in the animation, in seconds, that the preview shows before it is played. At the beginning
 * of an animation, most objects are still hidden.
 */
const START_SECONDS = 0.8

/** A small preview of an animated design. */
export function AnimationPreviewPlayer({
  document,
  controls = false,
}: AnimationPreviewPlayerProps) {
  const [playhead] = useState(() => createAnimationPlayhead(START_SECONDS))
  const { time, isPlaying } = useStore(playhead)
  const art = useRef<SVGSVGElement>(null)
  const total = animationSeconds(getPages(document), document.motion ?? DEFAULT_MOTION)

  // If the design changes during playback, restart the animation.
  useEffect(() => {
    if (playhead.getState().isPlaying) playhead.play(total, 0)
  }, [playhead, document, total])
  useEffect(() => () => playhead.pause(), [playhead])
  useEffect(() => {
    const card = art.current?.closest('button, a, li') ?? art.current
    if (controls || !card) return undefined
    const controller = new AbortController()
    const addCardListener = (name: string, run: () => void) =>
      card.addEventListener(name, run, { signal: controller.signal })
    const playFromStart = () => {
      if (!prefersReducedMotion()) playhead.play(total, 0)
    }
    addCardListener('pointerenter', playFromStart)
    addCardListener('focusin', playFromStart)
    addCardListener('pointerleave', () => playhead.seek(START_SECONDS))
    addCardListener('focusout', playhead.pause)
    return () => controller.abort()
  }, [playhead, controls, total])

  const { title, width, height } = document
  return (
    <>
      <svg
        ref={art}
        className="qv-creative-art"
        viewBox={`0 0 ${width} ${height}`}
        role="img"
        aria-label={`${title} motion preview`}
      >
        <AnimatedDesignFrame document={document} time={time} />
      </svg>
      {controls && (
        <Button
          size="small"
          icon={isPlaying ? <Pause /> : <Play />}
          aria-label={`${isPlaying ? 'Pause' : 'Play'} ${title} preview`}
          onClick={() => (isPlaying ? playhead.pause() : playhead.play(total, 0))}
        >
          {isPlaying ? 'Pause preview' : 'Play preview'}
        </Button>
      )}
    </>
  )
}
