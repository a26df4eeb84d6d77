/** Examples of music descriptions, which the user can select and change. */
export const MUSIC_STYLES: readonly { label: string; prompt: string }[] = [
  {
    label: 'Warm retro',
    prompt:
      'Warm retro synth, gentle groove around 100 BPM, light build, clean ending, instrumental',
  },
  {
    label: 'Cinematic',
    prompt:
      'Cinematic orchestral bed, soft build and restrained percussion, instrumental, no vocals',
  },
  {
    label: 'Playful',
    prompt: 'Light playful electronic groove, upbeat but unobtrusive, instrumental',
  },
  {
    label: 'Ambient',
    prompt: 'Airy ambient textures, slow movement, spacious and calm, instrumental',
  },
  {
    label: 'Acoustic',
    prompt: 'Gentle acoustic guitar and piano, organic rhythm, warm and human, instrumental',
  },
  {
    label: 'Lo-fi',
    prompt: 'Relaxed lo-fi beat, dusty keys, soft drums, steady tempo, instrumental',
  },
  {
    label: 'Jazz',
    prompt: 'Modern light jazz, brushed drums, warm bass and piano, understated, instrumental',
  },
  {
    label: 'Electronic',
    prompt: 'Clean modern electronic pulse, bright synths and subtle bass, instrumental',
  },
  {
    label: 'Funky',
    prompt: 'Funky bass groove with crisp drums and playful keys, energetic, instrumental',
  },
  {
    label: 'Quiet piano',
    prompt: 'Sparse intimate piano, soft dynamics and room ambience, instrumental',
  },
  {
    label: 'Upbeat pop',
    prompt: 'Bright upbeat pop instrumental, catchy rhythm and a clear finish, no vocals',
  },
  {
    label: 'Minimal pulse',
    prompt: 'Minimal rhythmic pulse, restrained textures, steady momentum, instrumental',
  },
]
