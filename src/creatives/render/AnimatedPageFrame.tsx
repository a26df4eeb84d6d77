import { memo, useId } from 'react'
import type {
  CreativeDocument,
  DesignElement,
  DesignMotion,
  DesignPage,
} from '../document/records.ts'
import { getPages } from '../document/pages.ts'
import { itemMotionFrame, typewriterLines, type Pose } from '../motion/poses.ts'
import { DEFAULT_MOTION, sceneAtTime, sceneSeconds } from '../motion/scenes.ts'
import { ArtboardClip } from './ArtboardClip.tsx'
import { CreativeObject } from './CreativeObject.tsx'
import { getTextLines } from './lines.ts'

interface AnimatedPageFrameProps {
  page: DesignPage
  motion: DesignMotion
  /** Seconds since the page's scene has started. */
  sceneTime: number
  opacity?: number
  x?: number
}

/** Renders a page of an animated design as it looks at one moment of its scene. */
const AnimatedPageFrame = memo((props: AnimatedPageFrameProps) => {
  const { page, motion, sceneTime, opacity = 1, x = 0 } = props
  return (
    <g opacity={opacity} transform={x ? `translate(${x} 0)` : undefined}>
      <ArtboardClip page={page}>
        <rect width={page.width} height={page.height} fill={page.background} />
        {page.elements.map((object, index) => (
          <AnimatedObject
            key={object.id}
            object={object}
            pose={itemMotionFrame(object, index, page, motion, sceneTime)}
          />
        ))}
      </ArtboardClip>
    </g>
  )
})
AnimatedPageFrame.displayName = 'AnimatedPageFrame'

/**
 * Renders an object with a group around it. Only the group changes during the animation, so the
 * object itself doesn't re-render.
 */
function AnimatedObject({ object, pose }: { object: DesignElement; pose: Pose }) {
  const clipId = useId()
  const { width, height } = object
  const renderedObject = <CreativeObject object={applyTypewriterEffect(object, pose.reveal)} />
  const groupAttributes = { opacity: (object.opacity ?? 1) * pose.opacity }
  if (!pose.crop)
    return (
      <g {...groupAttributes} transform={getObjectTransform(object, pose)}>
        {renderedObject}
      </g>
    )
  return (
    <g {...groupAttributes} transform={getObjectTransform(object)}>
      <clipPath id={clipId}>
        <rect width={width} height={height} rx={'radius' in object ? object.radius : 0} />
      </clipPath>
      <g clipPath={`url(#${clipId})`}>
        <g transform={`${getCenteredScaleTransform(object, pose.scale)}`}>{renderedObject}</g>
      </g>
    </g>
  )
}

function applyTypewriterEffect(object: DesignElement, visibleShare: number): DesignElement {
  if (object.type !== 'text' || visibleShare >= 1) return object
  return {
    ...object,
    text_lines: typewriterLines(
      { text: object.text, text_lines: getTextLines(object) },
      visibleShare,
    ),
  }
}

const REST_TRANSFORM = { x: 0, y: 0, scale: 1, rotation: 0 }

function getObjectTransform(
  object: DesignElement,
  pose: Omit<Pose, 'opacity' | 'reveal' | 'crop'> = REST_TRANSFORM,
) {
  const { x, y, width, height, rotation = 0 } = object
  const turn = rotation + pose.rotation
  return [
    `translate(${x + pose.x} ${y + pose.y})`,
    turn && `rotate(${turn} ${width / 2} ${height / 2})`,
    pose.scale !== 1 && getCenteredScaleTransform(object, pose.scale),
  ]
    .filter(Boolean)
    .join(' ')
}

/** Returns the SVG transform that scales an object around its center. */
const getCenteredScaleTransform = ({ width, height }: DesignElement, scale: number) =>
  `translate(${(width / 2) * (1 - scale)} ${(height / 2) * (1 - scale)}) scale(${scale})`

/** Renders an animated design at one moment. Use it in an SVG of the same size. */
export function AnimatedDesignFrame({
  document,
  time,
}: {
  document: CreativeDocument
  time: number
}) {
  const scenes = getPages(document)
  const motion = document.motion ?? DEFAULT_MOTION
  const { index, sceneTime, previous, opacity, x } = sceneAtTime(
    time,
    scenes,
    motion,
    document.width,
  )
  return (
    <ArtboardClip page={document}>
      {previous !== null && (
        <AnimatedPageFrame
          key={previous}
          page={scenes[previous]!}
          motion={motion}
          sceneTime={sceneSeconds(scenes[previous]!, motion) - 0.001}
        />
      )}
      <AnimatedPageFrame
        key={index}
        page={scenes[index]!}
        motion={motion}
        sceneTime={sceneTime}
        opacity={opacity}
        x={x}
      />
    </ArtboardClip>
  )
}
