import type { ImportGuide } from '../../kit/ui/index.ts'

const addresses = import.meta.env as Record<string, string | undefined>

const MP4 = [
  'Downloaded MP4 recording',
  'Audio must be included',
  'Check the upload size limit',
] as const

/** Explains how to download recordings from common meeting services. */
export const MEETING_GUIDES: readonly ImportGuide[] = [
  {
    id: 'zoom',
    name: 'Bring a Zoom recording',
    subtitle: 'Cloud or computer recording · M4A / MP4',
    url: addresses['VITE_ZOOM_RECORDINGS'],
    help: addresses['VITE_ZOOM_HELP'],
    steps: [
      [
        'Cloud recording',
        'Sign in to Zoom on a computer and open your cloud recordings: Recordings & Transcripts, or Zoom Hub where your account has it. Find the meeting by its date or topic and open it.',
      ],
      [
        'Download the actual recording',
        'On the recording’s page, choose Download, then select the audio-only M4A. It’s smaller, and it’s all you need for a transcript. An MP4 works, too. If someone else shared the recording, the host has to allow downloads.',
      ],
      [
        'Computer recording / Zoom Basic',
        'Wait until Zoom has converted the recording, then open its folder: Open recording location in Zoom Workplace, or the Zoom folder in your Documents. Choose the audio-only M4A or the MP4. This needs the desktop app; the Basic plan doesn’t include cloud recording.',
      ],
      [
        'Upload into this meeting',
        'Create or open a draft meeting and choose Upload File. Pick one M4A or MP4 within the size limit shown, then Transcribe, then Analyze with AI.',
      ],
    ],
    columns: ['M4A audio — recommended', 'MP4 video — also accepted'],
    note: 'Upload the recording itself, not a sharing link, ZIP file, VTT transcript, or CSV list of recordings. Video from a two-hour meeting can exceed the upload limit, so use the audio-only file instead. Nothing is imported from Zoom automatically.',
  },
  {
    id: 'teams',
    name: 'Microsoft Teams',
    subtitle: 'Meeting recording · MP4',
    url: addresses['VITE_TEAMS_RECORDINGS'],
    help: addresses['VITE_TEAMS_HELP'],
    steps: [
      [
        'Record in Teams',
        'In the meeting, choose More actions > Record and transcribe > Start recording. You need a license that includes recording, plus your organization’s permission. Guests may have to ask the organizer. Everyone in the meeting is notified.',
      ],
      [
        'Find the recording',
        'Once the recording is processed, open the meeting’s chat or channel and go to the Shared tab. You can also look in the Recordings folder in the organizer’s OneDrive, or in SharePoint for channel meetings.',
      ],
      [
        'Download the file',
        'Choose More options > Download. If you don’t see Download, ask the organizer or owner for a downloadable copy. Organizations can restrict downloads or let recordings expire.',
      ],
      [
        'Bring it into Quorvin',
        'Create or open a draft meeting, choose Upload File and pick the downloaded MP4. Check its size against the upload limit, then start the transcription.',
      ],
    ],
    columns: MP4,
    note: 'Upload the recording itself, not a Teams or SharePoint link. Recordings aren’t imported from Teams automatically. Video from a two-hour meeting may exceed the limit, so ask for a smaller audio recording if possible.',
  },
  {
    id: 'meet',
    name: 'Google Meet',
    subtitle: 'Google Drive recording · MP4',
    url: addresses['VITE_MEET_RECORDINGS'],
    help: addresses['VITE_MEET_HELP'],
    steps: [
      [
        'Check recording access',
        'Some Google Workspace, Workspace Individual, and Google One plans include recording. For work and school accounts, an administrator has to allow it. If you don’t see the option, ask the organizer.',
      ],
      [
        'Record the meeting',
        'On a computer, choose Meeting tools > Recording > Start recording. Stop recording in the same place, then wait for Google to process it. Everyone in the meeting is notified.',
      ],
      [
        'Find and download it',
        'Open the link in the email or Calendar event, or look in the Google Meet folder in the organizer’s Drive (Legacy Meet Recordings for older files). Choose More > Download. If downloads are restricted, ask the owner.',
      ],
      [
        'Upload to your QV meeting',
        'Create or open a draft meeting, choose Upload File and pick the MP4. Make sure it’s within the limit shown, start the transcription, and keep the file until the upload is confirmed.',
      ],
    ],
    columns: MP4,
    note: 'This is for Google Meet, not Google Chat. Upload a recording, not a Drive link or a transcript document. The Google Meet folder has replaced the older Meet Recordings folder.',
  },
]

export const OPEN_LABELS = { zoom: 'Open Zoom recordings' }
