// DRAFT for the operator to review and approve. The Simplified Chinese text governs: change it first, then this one.
// Encrypted transmission, audited logs, backups and the response to incidents are up to the operator.
import type { LegalDocuments } from './legalDocument';

export const legalDocumentsEn: LegalDocuments = {
  noContactEmail: 'not yet set on this installation',
  privacy: {
    eyebrow: 'PRIVACY / PERSONAL INFORMATION',
    summary:
      'This policy explains how we handle personal information in accounts, recording and transcription, AI summaries, voiceprints and conference sharing.',
    sections: [
      {
        id: 'scope',
        title: '1. What this policy covers',
        content: [
          'This policy applies to the Parlevo website, desktop app, mobile app and related services. Orvanta (“we”) handles the personal information in them and is responsible for it.',
          'Another party may offer a feature inside the service. That party is responsible for how it handles your information there, under its own rules.',
        ],
      },
      {
        id: 'collection',
        title: '2. What we collect and why',
        content: [
          'We handle personal information lawfully, fairly and in good faith. We collect only what a feature needs, and only for the purposes named here.',
          {
            rows: [
              [
                'Account and sign-in',
                'Phone number, SMS code, email address, user name, avatar and invite code, and, when you sign in through another platform, the identifier and public profile that it returns. We use them to create your account, to confirm that it is you and to keep the account safe.',
              ],
              [
                'Recording, transcription and summaries',
                'Audio, file name, duration, recording time, transcript, speaker labels, your edits, summaries, decisions, tasks, questions and answers, and any text, images, files and links you add. We use them to store and transcribe your records, to write summaries and to answer your questions about them.',
              ],
              [
                'Voiceprints and personalization',
                'Voice samples, voiceprint features and speaker names that you enable or confirm, the relations, goals, hotwords, profiles and conversation history that you create or confirm, and what your records say about you. We use them to recognize speakers and to fit results to you. Voiceprints are sensitive personal information and are enabled only with your separate consent: we store what a voice sounds like only once you have recorded a sample of it or named its speaker. A voiceprint stays until you delete it, even if the recording is deleted before.',
              ],
              [
                'Conferences and public sharing',
                'Conference name, organizer, schedule, place and website, speakers and their organizations, and the live transcripts, summaries or share links that you make public. We use them to show conference pages and to share what you choose to publish.',
              ],
              [
                'Device, logs and security',
                'Only the device information and operation logs needed for security and stable operation.',
              ],
            ],
          },
          'We keep the feedback that you send us, to improve the service. We do not ask for access to your contacts, your precise location or your camera. Should a feature need a new permission, we first explain what it is for and then ask you.',
        ],
      },
      {
        id: 'permissions',
        title: '3. Microphone, system audio and the people you record',
        content: [
          'We ask for the microphone only when you start a recording, enroll a voiceprint or dictate text, or when you choose to allow it beforehand. The sound that your computer or a browser tab plays is captured only if you select it as the source of a recording; the picture on your screen is never recorded. You can revoke this access at any time in your browser or system settings. Without the microphone, recording from it, its live transcription, dictation and voiceprint enrollment stop; everything else keeps working.',
          'Before you record, upload or publish anything, tell the other people who can be heard, and obtain their consent where it is needed.',
        ],
      },
      {
        id: 'ai',
        title: '4. Speech recognition and AI',
        content: [
          'Speech recognition and AI turn what you submit into transcripts, summaries, tasks, knowledge structures, answers and suggestions. These can be wrong. Check them against the source material before you publish them or base a decision on them.',
          'We make no decision that significantly affects you by automated processing alone. Before we use data that can identify you to train models, or for any other new purpose, we tell you and ask for your authorization.',
        ],
      },
      {
        id: 'sharing',
        title: '5. Sharing and disclosure',
        content: [
          'We do not sell personal information. Where others process it on our behalf, they may do so only on our instructions and are bound to confidentiality.',
          'When you sign in through another platform, that platform handles your information under its own rules.',
          'We disclose personal information to others only where the law allows it.',
          'Public conference pages and share links are open to anyone who reaches them. Check what they contain before you publish or pass them on.',
        ],
      },
      {
        id: 'storage',
        title: '6. Retention and cross-border processing',
        content: [
          'We keep personal information only as long as its purposes require. After you delete records, voiceprints, people profiles or other content, we delete or anonymize it in step with our backup cycles and the law. Records that the law requires us to keep, such as those of transactions and network logs, are kept for the statutory period.',
          'For services offered in mainland China, data in principle stay in China. If data have to be transferred abroad, we first complete the assessment, certification or standard contract that the law requires, tell you the recipient, the purposes, the kinds of data and how to exercise your rights, and obtain your separate consent where it is required.',
        ],
      },
      {
        id: 'storage-tech',
        title: '7. Storage in your browser',
        content: [
          'Local and session storage in your browser hold your sign-in credentials, language and theme preferences, the state of the interface and one-time data that verify a sign-in. Clearing them signs you out or resets your preferences. Recordings that have not been uploaded yet also wait in your browser; clearing its data deletes them for good. A cookie tells our service that you have signed in with this browser before, so that you get in even while others try to guess your password.',
          'We use no advertising cookies of other parties and no targeted advertising across websites. If we ever add analytics that are not essential, we explain them and let you choose first.',
        ],
      },
      {
        id: 'security',
        title: '8. Security',
        content: [
          'We protect personal information with encrypted transmission, access control, separated permissions, audited logs, backups and a plan for responding to incidents. Administrators can look into accounts; each time is recorded.',
          'If an incident affects your personal information, we tell you what happened and what you can do, by a notice in the product, email, SMS or a public announcement.',
        ],
      },
      {
        id: 'rights',
        title: '9. Your rights',
        content: [
          'In the product you can see, correct or delete your records, voiceprints, hotwords and people profiles, see your account data, and change your user name, avatar and password. Through the contact information on this page you can also ask us for access to your personal information, a copy of it, its correction, completion or deletion, to withdraw a consent, to restrict or refuse processing, for an explanation of our rules, or to delete your account.',
          'We check your identity before we act on a request. Withdrawing a consent does not affect what was lawfully processed before.',
        ],
      },
      {
        id: 'minors',
        title: '10. Children',
        content: [
          'The service is meant for adults and organizations. It is not aimed at children under 14.',
          'We process a child’s personal information only with the consent of a guardian. If you believe that we hold a child’s information without it, please tell us so that we can look into it and delete the information.',
        ],
      },
      {
        id: 'updates',
        title: '11. Changes and contact',
        content: [
          'When this policy changes, we publish the new version on this page and announce important changes prominently. Where the law requires your renewed consent, we obtain it before we continue processing.',
          {
            beforeMail: 'Please send questions, complaints and requests by email to our contact address (',
            afterMail: '). Once we have checked your identity, we answer within the period set by law.',
          },
        ],
      },
    ],
  },
  terms: {
    eyebrow: 'TERMS / RULES OF USE',
    summary:
      'These terms set out your rights, your responsibilities and the limits of use when you work with recording, transcription, AI summaries and conference sharing.',
    sections: [
      {
        id: 'scope',
        title: '1. Agreement and scope',
        content: [
          'These terms are an agreement between you and Orvanta (“we”) about the Parlevo website, desktop app, mobile app and related services. By registering, signing in or using the service, you accept these terms and the Privacy Policy. If you continue to use the service after either is updated, you accept the update.',
          'If you use the service on behalf of an organization, you confirm that you are authorized to accept these terms for it.',
        ],
      },
      {
        id: 'service',
        title: '2. The service',
        content: [
          'The service offers recording and audio upload, live and offline transcription, AI summaries and answers to questions, voiceprints and speaker recognition, people profiles and hotwords, and conference pages with public live content and sharing.',
          'Features that are still being tested may be changed or withdrawn.',
        ],
      },
      {
        id: 'account',
        title: '3. Your account',
        content: [
          {
            bullets: [
              'Give true information and keep it up to date.',
              'Keep your credentials and devices safe. Do not transfer your account or share it with others.',
              'What is done through your account counts as done by you. If you notice misuse, tell us at once.',
              'We may restrict, suspend or close accounts that we have reason to suspect of fraud, attacks, bulk registration or other harm to the service.',
            ],
          },
        ],
      },
      {
        id: 'recording',
        title: '4. Recording and consent',
        content: [
          'Record, upload, process and publish only content that you are entitled to handle.',
          'Before a recording, public live content, voiceprint recognition or sharing begins, inform everyone concerned and ask for their consent. If you do not, you bear the consequences.',
          'Do not record private conversations of others, and do not use the service for surveillance, harassment or discrimination.',
        ],
      },
      {
        id: 'content',
        title: '5. Your content',
        content: [
          'You keep your rights in your content. For as long as we provide the service to you, you grant us a non-exclusive license to store, copy, transcode, transcribe, analyze, display and transmit it and to generate results from it, only as far as the features you choose and our legal duties require.',
          'You are responsible for holding the necessary rights in your content and for how widely you publish it. Others can open, save and forward public pages and share links.',
          'We do not acquire ownership of your content. After the service ends, we handle it in accordance with the Privacy Policy, your deletions and the law.',
        ],
      },
      {
        id: 'ai',
        title: '6. AI results',
        content: [
          'AI results may be incomplete, wrong or unfit for your purpose. Jumping to the source and comparing a result with the original text help you check it, but do not replace your own judgment.',
          'Never make an AI result the sole basis of a medical, legal, financial, hiring, safety or other high-risk decision. Check the recording and the text before you publish a result or act on it.',
        ],
      },
      {
        id: 'conduct',
        title: '7. What is not allowed',
        content: [
          'When you use the service, you must not:',
          {
            bullets: [
              'break the law or harm the public interest;',
              'infringe the rights of others, such as their privacy, personal information, reputation, trade secrets or intellectual property;',
              'spread malicious code, attack or scan the service, or try to get around its authentication, permissions or security measures;',
              'scrape content on a large scale, reverse engineer, rent out or resell the service, or call it automatically in high volume without permission;',
              'publish false, harmful or spam content, impersonate others or commit fraud.',
            ],
          },
        ],
      },
      {
        id: 'ip',
        title: '8. Intellectual property',
        content: [
          'Apart from user content, everything that makes up Parlevo, including its software, interface, design, texts, graphics, trademarks, code and model capabilities, belongs to us or to the respective rights holders. Without written permission, you may not copy or mirror it or remove notices of ownership.',
        ],
      },
      {
        id: 'changes',
        title: '9. Interruption and termination',
        content: [
          'The service may be interrupted by maintenance, failures, security incidents, force majeure or changes in the law. We announce major interruptions in advance where we can foresee them.',
          'If you violate these terms, we may, depending on how serious it is, warn you, remove content, restrict features, or suspend or end your use of the service. You may stop using the service at any time and ask for your account to be deleted by writing to the contact address in these terms.',
        ],
      },
      {
        id: 'liability',
        title: '10. Liability',
        content: [
          'Nothing in these terms takes away rights that the law guarantees you. Back up important content yourself, and check AI results and whatever you make public.',
          'To the extent that the law allows, we are not liable for failures caused by other parties’ services, by communication lines, by users’ devices, by users’ own violations, by force majeure or by other causes beyond our reasonable control. Apart from user content, the data, technology and intellectual property connected with the service belong to us.',
        ],
      },
      {
        id: 'law',
        title: '11. Governing law and disputes',
        content: [
          'These terms are governed by the law of mainland China. We first try to settle a dispute by negotiation. If that fails, it is brought before the competent people’s court at the domicile of the operator of Orvanta, unless mandatory rules for consumer disputes provide otherwise.',
        ],
      },
      {
        id: 'updates',
        title: '12. Changes and contact',
        content: [
          'We announce changes that affect your rights prominently and give you time to review them. If you continue to use the service after they take effect, you accept them.',
          {
            beforeMail:
              'If you have questions about these terms, the handling of content or your account, please write by email to our contact address (',
            afterMail: ').',
          },
        ],
      },
    ],
  },
};
