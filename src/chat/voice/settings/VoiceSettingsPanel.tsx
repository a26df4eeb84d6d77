import { Check, Volume2 } from 'lucide-react'
import { useEffect } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  Button,
  DialogFooter,
  List,
  ModalDialog,
  Notice,
  Row,
  useToast,
  useVoiceSamplePlayer,
  PanelWorkspace,
} from '../../../kit/ui/index.ts'
import { localStore, STORAGE_KEYS } from '../../../lib/storage.ts'
import { useVoice, useVoiceStore } from '../useVoice.ts'
import './voice-settings.css'

const SAMPLE = 'Hi there! This is what I sound like. Pretty cool, right?'

/**
 * Selects the voice for reading answers aloud. It takes effect immediately, but is only remembered
 * after saving.
 */
export default function VoiceSettingsPanel({ onClose }: { onClose: () => void }) {
  return (
    <PanelWorkspace panel="voice_settings" className="qv-workspace-flow" isOpen>
      <VoiceSettingsDialog onClose={onClose} />
    </PanelWorkspace>
  )
}

function VoiceSettingsDialog({ onClose }: { onClose: () => void }) {
  const voice = useVoiceStore()
  const selected = useVoice((state) => state.selectedVoice)
  const voices = useVoice((state) => state.availableVoices)
  const hasFailed = useVoice((state) => state.hasNoVoices)
  const toast = useToast()
  const sample = useVoiceSamplePlayer((failure) => {
    console.error('Voice test failed:', failure)
    toast('This voice can’t be played right now.', 'error')
  })
  const name = voices.find(({ key }) => key === selected)?.name ?? selected
  usePanelAdapter({ view: 'voice_settings', selected: { voice: name } })
  useEffect(() => {
    if (voice.getState().availableVoices.length === 0) voice.loadVoices()
  }, [voice])

  const isPlaying = (key: string) => [sample.loading, sample.playing].includes(key)
  const toggleVoiceSamplePlayback = (key: string) => {
    // Stop the current speech, because two voices at once can't be compared.
    if (voice.getState().isSpeaking) voice.stopSpeech()
    sample.toggle(key, { text: SAMPLE, voice: key })
  }
  const saveSelectedVoice = () => {
    if (localStore.write(STORAGE_KEYS.voice, selected)) return onClose()
    console.error('Failed to save voice setting:', selected)
    toast(
      'This browser can’t save your voice choice, so it’ll only last until you leave the page.',
      'error',
    )
  }
  return (
    <ModalDialog
      size="small"
      icon={<Volume2 aria-hidden />}
      title="Voice Settings"
      closeLabel="Close panel"
      onClose={onClose}
    >
      <div className="qv-voice-settings">
        <p>Choose how Quorvin sounds when voice response is enabled.</p>
        {hasFailed && (
          <Notice tone="error" onRetry={voice.loadVoices}>
            The voices could not be loaded.
          </Notice>
        )}
        {voices.length === 0 && !hasFailed && <p>Loading voices...</p>}
        <List>
          {voices.map(({ key, name: title, description }) => (
            <Row
              key={key}
              title={
                <>
                  {title} {key === selected && <Check size={16} aria-hidden />}
                </>
              }
              note={description}
              selected={key === selected}
              onOpen={() => voice.setSelectedVoice(key)}
              endContent={
                <Button
                  size="small"
                  icon={isPlaying(key) ? 'square' : 'play'}
                  onClick={() => toggleVoiceSamplePlayback(key)}
                >
                  {isPlaying(key) ? 'Stop' : 'Test'}
                </Button>
              }
            />
          ))}
        </List>
      </div>
      <DialogFooter>
        <Button onClick={onClose}>Cancel</Button>
        <Button tone="primary" onClick={saveSelectedVoice}>
          Save
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
