// The record page with sample data, inside the app's real frame:
// `/gallery?view=record&scene=recording&at=60&play=1&lang=zh`. `scene=long` is a meeting of three hours.
import { MotionConfig } from 'motion/react';
import { useEffect, useRef, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { createMemoryRouter, RouterProvider } from 'react-router';
import { useAuthStore } from '../../../core/auth/authStore';
import { calendarDay } from '../../../core/time/calendarDays';
import { ToastProvider } from '../../../core/ui/toast';
import type { CaptureMode } from '../../../pages/record/capture/captureModes';
import type { ConferenceLink } from '../../../pages/record/live/ConferenceBox';
import { IdleView } from '../../../pages/record/IdleView';
import { LiveRecordingView } from '../../../pages/record/live/LiveRecordingView';
import { SkinProvider } from '../../../skins/SkinProvider';
import { Layout } from '../../shell/Layout';
import { meetingTextFor } from './meetingTexts';
import { sampleDays, sampleMoments, scenes, type Scene } from './scenes';
import { useSampleRecording } from './useSampleRecording';

interface StageProps {
  scene: Scene;
  language: string;
  at: number;
  playing: boolean;
}

/** The frame belongs to a router of its own, which must not stand inside that of the gallery: hence the second root. */
export function RecordStage({ query }: { query: URLSearchParams }) {
  const stage = useRef<HTMLDivElement>(null);
  const address = query.toString();

  useEffect(() => {
    const { scene, language, at, playing } = stageProps(new URLSearchParams(address));
    const name = meetingTextFor(language).self;
    useAuthStore.setState({ authed: true, bootstrapping: false, user: sampleUser(name) });
    const element = document.createElement('div');
    stage.current?.append(element);
    const router = createMemoryRouter([
      {
        element: <Layout />,
        children: [
          { path: '*', element: <Page scene={scene} language={language} at={at} playing={playing} /> },
        ],
      },
    ]);
    const root = createRoot(element);
    root.render(
      <MotionConfig reducedMotion="user">
        <SkinProvider>
          <ToastProvider>
            <RouterProvider router={router} />
          </ToastProvider>
        </SkinProvider>
      </MotionConfig>,
    );
    return () => {
      element.remove();
      // React must not be interrupted by another of its roots.
      setTimeout(() => root.unmount());
    };
  }, [address]);

  return <div ref={stage} />;
}

function stageProps(query: URLSearchParams): StageProps {
  return {
    scene: scenes.find((scene) => scene === query.get('scene')) ?? 'idle',
    language: query.get('lang') ?? 'en',
    at: Number(query.get('at') ?? 0),
    playing: query.has('play'),
  };
}

function sampleUser(username: string) {
  return {
    id: 1,
    username,
    email: 'maya@example.com',
    wechat_bound: false,
    auth_bindings: [],
    is_admin: false,
    created_at: '2026-01-01T00:00:00Z',
    updated_at: '2026-01-01T00:00:00Z',
  };
}

const ignore = () => {};

const sampleConference: ConferenceLink = {
  name: 'Wayfinders 2026',
  sessionTitle: 'What people ask at the window sill',
  publicPath: '/meetings/wayfinders/sessions/1',
  status: 'attached',
  error: null,
  retry: ignore,
};

/** The buttons work: idle, recording, saved. */
function Page(asked: StageProps) {
  const [pressed, setPressed] = useState<Scene>();
  const props = pressed ? { ...asked, scene: pressed, playing: true } : asked;
  const isLive = ['recording', 'stopping', 'conference', 'long'].includes(props.scene);
  return isLive ? (
    <LivePage {...props} onStop={() => setPressed('saved')} />
  ) : (
    <IdlePage {...props} onRecord={() => setPressed('recording')} />
  );
}

function LivePage({ scene, language, at, playing, onStop }: StageProps & { onStop: () => void }) {
  const recording = useSampleRecording({ language, from: at, playing, long: scene === 'long' });
  const stopping = scene === 'stopping';
  return (
    <LiveRecordingView
      recorder={{
        ...recording,
        recording: !stopping,
        stopping,
        stopRecording: onStop,
        conference: scene === 'conference' ? sampleConference : undefined,
      }}
    />
  );
}

function IdlePage({ scene, language, onRecord }: StageProps & { onRecord: () => void }) {
  const [now] = useState(() => new Date());
  const [mode, setMode] = useState<CaptureMode>('audio');
  const isFirst = scene === 'first';
  const days = isFirst ? [] : sampleDays(calendarDay(now));
  return (
    <IdleView
      username={meetingTextFor(language).self}
      now={now}
      capture={{
        mode,
        onMode: setMode,
        starting: scene === 'starting',
        audioOnly: false,
        source: 'microphone',
        onSource: ignore,
        onRecord,
        canCaptureSystemAudio: true,
        compose: { busy: false, progress: 0, onFile: ignore, onDraft: ignore, onSubmit: ignore },
      }}
      saving={scene === 'saving'}
      lastSavedMomentId={scene === 'saved' ? 1 : null}
      list={{ moments: isFirst ? [] : sampleMoments(now, language), loading: false, error: null }}
      activity={{ value: days, loading: false, error: null, reload: async () => {} }}
      onReload={ignore}
      onOpen={ignore}
    />
  );
}
