/*
 * Lets the user browse the personas one slide at a time, listen to their voices and choose one.
 * The visible slide is local state, whereas the chosen persona lives in the setup choices, so
 * browsing alone changes nothing that would be saved. Arrows, dots and swipes all go through
 * `showSlide`, which checks the range and stops the voice before the slide changes. Users who
 * don't own the account see a card with the current persona's name instead.
 */
import { Check, ChevronLeft, ChevronRight, Square } from 'lucide-react'
import { useRef, useState } from 'react'
import { Button, HintText, IconButton } from '../../../kit/ui/index.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import { PERSONAS, type Persona } from '../../../settings/index.ts'
import type { SetupScreenProps } from '../setup.ts'
import { AccountChoiceSetCard } from './AccountChoiceSetCard.tsx'
import { ScreenHead } from './ScreenHead.tsx'

/** Index of the last slide, which tells users how to create a custom persona. */
const CUSTOM_SLIDE = PERSONAS.length
/** Minimum distance of a swipe, in pixels. */
const MIN_SWIPE_PX = 45

export function PersonaScreen(setup: SetupScreenProps) {
  const { isOwner, personaName, editableToolMenu } = setup
  // Until the account has loaded, `isOwner` is undefined. Users can already look at the personas.
  const canSeePersonas = isOwner !== false
  return (
    <>
      <ScreenHead title="Choose Your AI Persona">
        Each persona has its own style, instincts and voice.
        {canSeePersonas && (
          <>
            <br />
            Swipe or use the arrows to meet all eight.
          </>
        )}
      </ScreenHead>
      {canSeePersonas ? (
        <PersonaCarousel {...setup} />
      ) : (
        <AccountChoiceSetCard
          label={`AI persona (${personaName})`}
          editableToolMenu={editableToolMenu}
        />
      )}
    </>
  )
}

/**
 * Holds the slide position and passes the choices and the voice player on to the slides. It is
 * mounted only when the personas may be seen, so the position is lost if the account turns out to
 * belong to someone else.
 */
function PersonaCarousel({ choices, choose, hasCustomPersona, voicePlayer }: SetupScreenProps) {
  // The function runs only on the first render. Later changes to `choices.persona` therefore don't
  // move the carousel away from the slide the user is looking at.
  const [slideIndex, setSlideIndex] = useState(() =>
    getInitialSlide(choices.persona, hasCustomPersona),
  )
  // A ref and not state, because the start position of a touch isn't displayed and needs no
  // render. Null means that no touch is being tracked.
  const touchStartX = useRef<number>(null)
  // Callers may pass an index that is out of range: a swipe on the first slide asks for -1, and
  // one on the last slide for `CUSTOM_SLIDE + 1`.
  const showSlide = (nextIndex: number) => {
    // Returning before `stop` matters for the current slide's dot and for swipes past either end:
    // the slide stays, so its voice keeps playing.
    if (nextIndex < 0 || nextIndex > CUSTOM_SLIDE || nextIndex === slideIndex) return
    // The button that stops a voice is on the persona's own slide, so playback must end before
    // that slide disappears.
    voicePlayer.stop()
    setSlideIndex(nextIndex)
  }
  // Undefined on the last slide, since `CUSTOM_SLIDE` is one past the end of the array. That
  // selects the custom slide below and also hides the block about creating a persona, which would
  // repeat its text.
  const persona = PERSONAS[slideIndex]
  return (
    <>
      <div
        className="qv-setup-carousel"
        onTouchStart={({ changedTouches }) => {
          // Zero is a valid position at the screen edge, so a missing touch is stored as null and
          // not as 0.
          touchStartX.current = changedTouches[0]?.clientX ?? null
        }}
        onTouchEnd={({ changedTouches }) => {
          // Negative when the finger moved left, which shows the next slide. A touch from 200 to
          // 140 gives -60, which exceeds the minimum of 45 and moves on by one; a touch from 200
          // to 170 gives -30 and is ignored.
          const swipeDistance = (changedTouches[0]?.clientX ?? 0) - (touchStartX.current ?? 0)
          if (touchStartX.current !== null && Math.abs(swipeDistance) >= MIN_SWIPE_PX)
            showSlide(swipeDistance < 0 ? slideIndex + 1 : slideIndex - 1)
          // Clears the start position so that the next touch can't be measured from an old one.
          touchStartX.current = null
        }}
      >
        <IconButton
          icon={<ChevronLeft />}
          label="Previous persona"
          disabled={slideIndex === 0}
          onClick={() => showSlide(slideIndex - 1)}
        />
        <div className="qv-setup-persona qv-shape-container" aria-live="polite">
          {persona ? (
            <PersonaSlide
              persona={persona}
              choices={choices}
              choose={choose}
              voicePlayer={voicePlayer}
            />
          ) : (
            <CustomSlide isActive={hasCustomPersona && choices.persona === 'custom'} />
          )}
        </div>
        <IconButton
          icon={<ChevronRight />}
          label="Next persona"
          disabled={slideIndex === CUSTOM_SLIDE}
          onClick={() => showSlide(slideIndex + 1)}
        />
      </div>
      <div className="qv-setup-dots">
        {[...PERSONAS.map(({ name }) => `Show ${name}`), 'Custom personas'].map((label, index) => (
          <button
            key={label}
            type="button"
            aria-label={label}
            aria-current={index === slideIndex || undefined}
            data-qv-shape-preserve="setup"
            onClick={() => showSlide(index)}
          />
        ))}
      </div>
      {persona && (
        <div className="qv-setup-own">
          <CustomPersonaAvatars />
          <div>
            <strong>Want to create your own?</strong>
            <HintText>Customize a persona in Account Settings after setup.</HintText>
          </div>
        </div>
      )}
    </>
  )
}

/**
 * Finds the slide to open with. A preset match comes first, even if the account has a custom
 * persona. Without a match, accounts with a custom persona start on the last slide and others on
 * slide 0.
 */
function getInitialSlide(chosenPersona: string, hasCustomPersona: boolean): number {
  const index = PERSONAS.findIndex(({ id }) => id === chosenPersona)
  if (index >= 0) return index
  return hasCustomPersona ? CUSTOM_SLIDE : 0
}

interface PersonaSlideProps extends Pick<SetupScreenProps, 'choices' | 'choose' | 'voicePlayer'> {
  persona: Persona
}

/**
 * The persona's `id` serves as the choice, the voice and the key for the player. The button states
 * rely on this, because they compare the player's `playing` and `loading` values with the same
 * `id` that is passed to `toggle`.
 */
function PersonaSlide({ persona, choices, choose, voicePlayer }: PersonaSlideProps) {
  const { id, name, desc, style, bestFor, sample, avatar, intro } = persona
  const isChosen = choices.persona === id
  const isPlaying = voicePlayer.playing === id
  const isLoading = voicePlayer.loading === id
  return (
    <>
      <img src={resolveAssetUrl(avatar)} alt={name} />
      <div>
        <h4>{name}</h4>
        <p>{desc}</p>
        <dl>
          <dt>Working style</dt>
          <dd>{style}</dd>
          <dt>Best for</dt>
          <dd>{bestFor.join(' · ')}</dd>
        </dl>
        <blockquote>{sample}</blockquote>
        <div className="qv-setup-buttons">
          <Button
            busy={isLoading}
            icon={isPlaying ? <Square /> : 'play'}
            onClick={() =>
              voicePlayer.toggle(id, { text: intro, voice: id, persona: id, stream: false })
            }
          >
            {isLoading ? 'Loading…' : isPlaying ? 'Stop voice' : 'Hear voice'}
          </Button>
          <Button
            aria-pressed={isChosen}
            {...(isChosen && { icon: <Check /> })}
            onClick={() => choose({ persona: id })}
          >
            {isChosen ? 'Selected' : `Choose ${name}`}
          </Button>
        </div>
      </div>
    </>
  )
}

/**
 * The caller sets `isActive` only if the account has a custom persona and the current choice is
 * still 'custom'. Choosing a preset therefore removes the line that says the custom persona stays
 * active.
 */
const CustomSlide = ({ isActive }: { isActive: boolean }) => (
  <div>
    <CustomPersonaAvatars />
    <h4>Want to create your own?</h4>
    <p>
      After setup, visit Account Settings → AI Personas to choose a custom name, voice, working
      style and interests.
    </p>
    {isActive && <p>✓ Your current custom persona will stay active</p>}
  </div>
)

/**
 * Used both on the custom slide and below the preset slides, but never twice at once, because the
 * carousel shows either one or the other.
 */
const CustomPersonaAvatars = () => (
  <div className="qv-setup-faces">
    {['boy-bot.jpg', 'girl-bot.jpg', 'neutral-bot.png'].map((face) => (
      <img key={face} src={resolveAssetUrl(`/images/avatars/${face}`)} alt="Custom persona" />
    ))}
  </div>
)
