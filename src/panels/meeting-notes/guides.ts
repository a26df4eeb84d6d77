import type { ImportGuide } from '../../kit/ui/index.ts'

const addresses = import.meta.env as Record<string, string | undefined>

const MP4 = [
  'Downloaded MP4 recording',
  'Audio must be included',
  'Check the upload size limit',
] as const

/** How recordings come out of the usual meeting services. */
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
        'Use Download on the page of the recording. Take the audio-only M4A: it is smaller, and all that a transcript needs. An MP4 works too. If somebody else shared the recording, the host has to allow downloads.',
      ],
      [
        'Computer recording / Zoom Basic',
        'Wait until Zoom has converted the recording, then open its folder: Open recording location in Zoom Workplace, or the Zoom folder in your Documents. Take the audio-only M4A or the MP4. This needs the desktop app; the Basic plan has no cloud recording.',
      ],
      [
        'Upload into this meeting',
        'Create or open a draft meeting and choose Upload File. Pick one M4A or MP4 within the size limit that is shown, then Transcribe, then Analyze with AI.',
      ],
    ],
    columns: ['M4A audio — recommended', 'MP4 video — also accepted'],
    note: 'Upload the recording itself: not a sharing link, a ZIP, a VTT transcript or the CSV list of recordings. The video of a two-hour meeting can exceed the upload limit, so take its audio-only file. Nothing is imported from Zoom by itself.',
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
        'In the meeting choose More actions, Record and transcribe, Start recording. It needs a licence that includes recording and your organisation’s permission; guests may have to ask the organiser. Everybody in the meeting is told.',
      ],
      [
        'Find the recording',
        'Once it is processed, open the meeting’s chat or channel and its Shared tab. Other recordings are in the organiser’s OneDrive, in the folder Recordings; those of channels are in SharePoint.',
      ],
      [
        'Download the file',
        'Choose More options, then Download. If there is no Download, ask the organiser or owner for a copy that can be downloaded: organisations can restrict downloads or let recordings expire.',
      ],
      [
        'Bring it into Quorvin',
        'Create or open a draft meeting, choose Upload File and pick the downloaded MP4. Check its size against the upload limit, then start the transcription.',
      ],
    ],
    columns: MP4,
    note: 'Upload the recording, not a link to it in Teams or SharePoint: recordings are not fetched from Teams by themselves. The video of a two-hour meeting may exceed the limit, so ask for a smaller audio recording where that is possible.',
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
        'Some plans of Google Workspace, Workspace Individual and Google One include recording. In accounts of a company or school the administrator has to allow it. If you can’t see the option, ask the organiser.',
      ],
      [
        'Record the meeting',
        'On a computer choose Meeting tools, Recording, Start recording, and stop it in the same place. Everybody in the meeting is told. Then wait until Google has processed it.',
      ],
      [
        'Find and download it',
        'Open the link from the email or the event in Calendar, or look into the organiser’s Drive: the folder is Google Meet, for older files Legacy Meet Recordings. Choose More, then Download. If that is restricted, ask the owner.',
      ],
      [
        'Upload to your QV meeting',
        'Create or open a draft meeting, choose Upload File and pick the MP4. See that it fits the limit that is shown, start the transcription, and keep the file until the upload is confirmed.',
      ],
    ],
    columns: MP4,
    note: 'This is for Google Meet, not for Google Chat. A recording is wanted, not a link to Drive or a document with the transcript. The folder Google Meet has taken the place of the older Meet Recordings.',
  },
]

export const OPEN_LABELS = { zoom: 'Open Zoom recordings' }
