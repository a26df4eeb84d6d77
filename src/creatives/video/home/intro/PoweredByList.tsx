import {
  AudioLines,
  Clapperboard,
  Film,
  MessageCircle,
  Mic,
  Video,
  Wand,
  type LucideIcon,
} from 'lucide-react'
import { PlainList } from '../../../../kit/ui/index.ts'
import type { VideoModelOption } from '../../options.ts'
import './promo.css'

interface Provider {
  name: string
  icon: LucideIcon
  /**
   * IDs of the provider's models. The provider is only listed if one of them is available to the
   * account. Without IDs, it is always listed.
   */
  models?: readonly string[]
}

const PROVIDERS: readonly Provider[] = [
  { name: 'Veo', icon: Film },
  { name: 'GPT', icon: MessageCircle },
  { name: 'Cartesia', icon: Mic },
  { name: 'ElevenLabs', icon: AudioLines },
  { name: 'Kling', icon: Clapperboard, models: ['kling'] },
  { name: 'Grok Imagine', icon: Wand, models: ['grok', 'grok-lite'] },
  { name: 'H3 Max', icon: Video, models: ['h3-max'] },
]

/** Lists the AI providers that generate the pictures and the sound of videos. */
export function PoweredByList({
  models = [],
}: {
  models?: readonly VideoModelOption[] | undefined
}) {
  const isModelAvailable = (id: string) =>
    models.some((model) => model.id === id && model.available)
  return (
    <section className="qv-powered-by" aria-label="Powered by">
      <h3>Powered by</h3>
      <PlainList>
        {PROVIDERS.filter(
          (provider) => !provider.models || provider.models.some(isModelAvailable),
        ).map(({ name, icon: Icon }) => (
          <li key={name}>
            <Icon strokeWidth={1.8} aria-hidden="true" />
            {name}
          </li>
        ))}
      </PlainList>
    </section>
  )
}
