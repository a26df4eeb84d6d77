import { Pause, Play } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { prefersReducedMotion } from '../../kit/motion/index.ts'
import { Button } from '../../kit/ui/index.ts'
import { pagesOf } from '../document/pages.ts'
import type { CreativeDocument } from '../document/records.ts'
import { animationSeconds, DEFAULT_MOTION } from '../motion/scenes.ts'
import { AnimatedDesign } from './AnimatedPageFrame.tsx'
import { createPlayhead } from './playhead.ts'
import './card-art.css'

interface AnimationPreviewPlayerProps {
  document: CreativeDocument
  /** Plays on a press; else while the pointer or the focus is on it, or on the card around it. */
  controls?: boolean
}

/** By then most of a scene has come in. */
const AT_FIRST = 0.8

/** A moving design as a small picture that plays. */
export function AnimationPreviewPlayer({
  document,
  controls = false,
}: AnimationPreviewPlayerProps) {
  const [playhead] = useState(() => createPlayhead(AT_FIRST))
  const { time, isPlaying } = useStore(playhead)
  const art = useRef<SVGSVGElement>(null)
  const total = animationSeconds(pagesOf(document), document.motion ?? DEFAULT_MOTION)

  // What plays begins anew when it changes.
  useEffect(() => {
    if (playhead.getState().isPlaying) playhead.play(total, 0)
  }, [playhead, document, total])
  useEffect(() => () => playhead.pause(), [playhead])
  useEffect(() => {
    const card = art.current?.closest('button, a, li') ?? art.current
    if (controls || !card) return undefined
    const stop = new AbortController()
    const hear = (name: string, run: () => void) =>
      card.addEventListener(name, run, { signal: stop.signal })
    const play = () => {
      if (!prefersReducedMotion()) playhead.play(total, 0)
    }
    hear('pointerenter', play)
    hear('focusin', play)
    hear('pointerleave', () => playhead.seek(AT_FIRST))
    hear('focusout', playhead.pause)
    return () => stop.abort()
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
        <AnimatedDesign document={document} time={time} />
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
