/*
 * Displays either the moving design at the playhead's time or a still page on which one endpoint
 * of an object's movement is set by a click. The playhead is a store shared with the parent:
 * buttons and slider write to it, and the preview rerenders when it changes. The picker turns the
 * click into an offset from the object's resting center, stores it in the object's animation, and
 * calls `onPicked` so that the parent can end the pick. The object's place in the layout isn't
 * changed.
 */
import { Pause, Play } from 'lucide-react'
import { useRef, type PointerEvent } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import { Button, HintText } from '../../../kit/ui/index.ts'
import { RANGES } from '../../document/limits.ts'
import type { DesignElement } from '../../document/records.ts'
import { REST_POSITION } from '../../motion/poses.ts'
import { sceneAtTime, clamp } from '../../motion/scenes.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { AnimatedDesignFrame } from '../../render/AnimatedPageFrame.tsx'
import { CreativeCardArt } from '../../render/CreativeCardArt.tsx'
import type { Playhead } from '../../render/playhead.ts'
import { MARK_COLORS, NON_SCALING_STROKE } from '../canvas/marks.tsx'
import { changeLastSelectedObject, getLastSelectedObject } from '../session/objects.ts'
import { getEditableAnimation, ENDPOINT_LABELS, type Endpoint } from './ItemAnimationControls.tsx'
import { useAnimationScenes } from './useAnimationScenes.ts'

interface StageProps {
  playhead: Playhead
  /**
   * The position that the user is choosing on the page: the start or the end of the object's
   * movement. Null while the animation is shown.
   */
  endpoint: Endpoint | null
  /**
   * Called both after a position has been stored and on Cancel, so it tells the parent that
   * picking is over, not that something changed.
   */
  onPicked: () => void
}

/** Shows the animation with its playback controls, or the page while a position is being chosen. */
export function AnimationPreviewArea({ playhead, endpoint, onPicked }: StageProps) {
  // A pick needs an object. If nothing is selected, the preview is shown even when `endpoint` is
  // set.
  const object = useOpenDesignState(getLastSelectedObject)
  return (
    <div className="qv-animation-stage">
      {endpoint && object ? (
        <AnimationEndpointPicker object={object} endpoint={endpoint} onPicked={onPicked} />
      ) : (
        <AnimationPreview playhead={playhead} />
      )}
    </div>
  )
}

function AnimationPreview({ playhead }: { playhead: Playhead }) {
  const { document, scenes, motion, animationDuration } = useAnimationScenes()
  // Subscribes to the playhead, so this component rerenders as the time moves. Play continues from
  // the current time, but a playhead at the end, such as 6 of 6 s, starts again from 0, because
  // there would be nothing left to play.
  const { time, isPlaying } = useStore(playhead)
  const { width, height } = document
  // Used only for the accessible label. The index counts from 0, so the label adds 1.
  const { index } = sceneAtTime(time, scenes, motion, width)
  return (
    <>
      <svg
        viewBox={`0 0 ${width} ${height}`}
        role="img"
        aria-label={`Animation preview, scene ${index + 1}`}
      >
        <AnimatedDesignFrame document={document} time={time} />
      </svg>
      <div className="qv-animation-playback">
        <Button
          size="small"
          icon={isPlaying ? <Pause /> : <Play />}
          onClick={() =>
            isPlaying
              ? playhead.pause()
              : playhead.play(animationDuration, time >= animationDuration ? 0 : time)
          }
        >
          {isPlaying ? 'Pause' : 'Play'}
        </Button>
        <input
          type="range"
          aria-label="Animation playhead"
          min={0}
          max={animationDuration}
          step={0.05}
          value={time}
          onChange={({ target }) => playhead.seek(target.valueAsNumber)}
        />
        <span>
          {time.toFixed(1)} / {animationDuration.toFixed(1)}s
        </span>
      </div>
    </>
  )
}

interface EndpointPickerProps {
  object: DesignElement
  endpoint: Endpoint
  onPicked: () => void
}

/**
 * Shows the page without motion. A click sets the start or end position of the object's movement.
 */
function AnimationEndpointPicker({ object, endpoint, onPicked }: EndpointPickerProps) {
  const { design } = useStudio()
  const { page, motion, readOnly } = useAnimationScenes()
  const overlay = useRef<SVGSVGElement>(null)
  const animation = getEditableAnimation(object, page, motion)
  // Values that the endpoint doesn't set come from the resting pose. An endpoint without x and y
  // therefore puts the circle on the object's own center.
  const pose = { ...REST_POSITION, ...animation[endpoint] }
  // The center in page units. Offsets are measured from here, so (0, 0) means that the object is
  // where the layout puts it.
  const center = { x: object.x + object.width / 2, y: object.y + object.height / 2 }
  // The overlay's viewBox uses page units, so the inverse of its screen matrix converts the
  // pointer position to page units at any display size or scroll position. The matrix can be null
  // when the overlay isn't rendered. In that case, or when editing isn't allowed, nothing is
  // stored and the picker stays open.
  const setAnimationEndpointPosition = ({ clientX, clientY }: PointerEvent) => {
    const screenMatrix = overlay.current?.getScreenCTM()
    if (!screenMatrix || readOnly || object.locked) return
    const point = new DOMPoint(clientX, clientY).matrixTransform(screenMatrix.inverse())
    // For an object at x = 100 with a width of 200, the center is 200. A click at 350.4 is 150.4
    // to the right of it and is stored as 150, if the range allows that. Clicks further away are
    // limited to the range, which the number fields for x and y use too.
    const [least, most] = RANGES.poseOffset
    const offset = {
      x: Math.round(clamp(point.x - center.x, least, most)),
      y: Math.round(clamp(point.y - center.y, least, most)),
    }
    // Stores the complete custom animation, so an object that followed the page style or was still
    // becomes a custom one. The endpoint's old values are spread before the offset, which keeps
    // its scale, rotation and opacity.
    changeLastSelectedObject(design, {
      animation: { ...animation, [endpoint]: { ...animation[endpoint], ...offset } },
    })
    onPicked()
  }
  // The circle is drawn twice at the same place, with a wider halo below a narrower line. Its
  // radius follows the page size: 16.2 units on a page that is 1080 wide.
  return (
    <>
      {/* Tab skips this button, because keyboard users set the position in the number fields. */}
      <button
        type="button"
        tabIndex={-1}
        className="qv-animation-picker"
        aria-label={`Choose ${ENDPOINT_LABELS[endpoint]} position on canvas`}
        onPointerDown={setAnimationEndpointPosition}
      >
        <CreativeCardArt page={page} />
        <svg ref={overlay} viewBox={`0 0 ${page.width} ${page.height}`} aria-hidden="true">
          {[
            { stroke: MARK_COLORS.halo, strokeWidth: 6 },
            { stroke: MARK_COLORS.drawn, strokeWidth: 3 },
          ].map(({ stroke, strokeWidth }) => (
            <circle
              key={stroke}
              cx={center.x + pose.x}
              cy={center.y + pose.y}
              r={page.width * 0.015}
              fill="none"
              stroke={stroke}
              strokeWidth={strokeWidth}
              {...NON_SCALING_STROKE}
            />
          ))}
        </svg>
      </button>
      <HintText role="status">
        Click or tap the desired item center on the canvas. This changes the motion endpoint, not
        the resting layout. Numeric controls below are also available.
      </HintText>
      <Button size="small" onClick={onPicked}>
        Cancel
      </Button>
    </>
  )
}
