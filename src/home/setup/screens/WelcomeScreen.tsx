/*
 * Greets the user by name if one is known, names the choices that lie ahead and shows a fixed row
 * of benefit cards. It only reads the setup's props, so it changes no choice and saves nothing.
 */
import { LayoutGrid, RefreshCw, Sparkles, Target } from 'lucide-react'
import { Card, Cards, HintText } from '../../../kit/ui/index.ts'
import type { SetupScreenProps } from '../setup.ts'
import { ScreenHead } from './ScreenHead.tsx'

/**
 * The titles double as React keys below, so each must stay unique.
 */
const BENEFITS = [
  {
    icon: <Sparkles />,
    title: 'An assistant with personality',
    text: 'Choose how Quorvin communicates and hear each voice before deciding.',
  },
  {
    icon: <Target />,
    title: 'Knowledge that fits your needs',
    text: 'Give your assistant a useful starting focus.',
  },
  {
    icon: <LayoutGrid />,
    title: 'A workspace that feels yours',
    text: 'Choose your visual style and starting Dashboard.',
  },
  {
    icon: <RefreshCw />,
    title: 'Your choices stay editable',
    text: 'Fine-tune everything as your needs change.',
  },
]

/**
 * An empty name gives "Welcome to Quorvin!", while "Sam" gives "Welcome, Sam!". If the tool menu
 * is null, React renders nothing in its place, so the text doesn't mention starting tools.
 */
export const WelcomeScreen = ({ userName, editableToolMenu }: SetupScreenProps) => (
  <>
    <ScreenHead
      eyebrow="Make it yours"
      title={`Welcome${userName ? `, ${userName}` : ' to Quorvin'}!`}
    >
      Let’s personalize your digital assistant and starting workspace. You’ll choose a personality,
      knowledge focus, {editableToolMenu && 'starting tools, '}visual style, and Dashboard.
    </ScreenHead>
    <Cards size="wide">
      {BENEFITS.map(({ icon, title, text }) => (
        <Card key={title} startContent={icon} title={title} note={text} />
      ))}
    </Cards>
    <HintText>A few simple choices. You can finish later and return to setup.</HintText>
  </>
)
