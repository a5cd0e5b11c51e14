// The texts of failures that users meet, by error code, in the client's other languages. English stands where they are raised.
import type { MessageShape } from '@bufbuild/protobuf';
import type { ErrorSchema } from '../../src/schema/gen/common/v1/common_pb';
import type { Failure } from './errors';

/**
 * The languages that need a text in every entry below. Since the entries are typed as
 * Record<OtherLanguage, string>, adding a language here stops the compilation until each of them
 * has its text, the three shared ones included. English is left out on purpose: it has no column,
 * and a lookup that finds nothing is how translated() tells its caller to keep the English text.
 */
type OtherLanguage = 'zh' | 'ja' | 'ko' | 'es' | 'fr';
/**
 * What clientLanguage() may answer. The values also serve as locales for Intl in languageNames(),
 * so each has to be a valid language tag and not just a key of the tables.
 */
export type ClientLanguage = 'en' | OtherLanguage;

/**
 * One text for the three token codes at the top of the table, as the user can do the same about
 * each of them. Its keys have a second use: clientLanguage() looks them up at run time to learn
 * which languages exist besides English, because the type is gone by then. The annotation keeps
 * the keys equal to OtherLanguage, so the two can't drift apart.
 */
const signInAgain: Record<OtherLanguage, string> = {
  zh: '请重新登录。',
  ja: 'もう一度ログインしてください。',
  ko: '다시 로그인해 주세요.',
  es: 'Vuelve a iniciar sesión.',
  fr: 'Reconnectez-vous pour continuer.',
};

/**
 * Stands in for codes that end in "_MISMATCH" and have no entry of their own in the table. A new
 * code with that ending is therefore translated without any change here, but it must really mean
 * that the content was changed in another place, since that is what the user will read.
 */
const changedElsewhere: Record<OtherLanguage, string> = {
  zh: '内容已在别处修改，请重新加载后再试。',
  ja: 'ほかの場所で変更されました。再読み込みしてから、もう一度お試しください。',
  ko: '다른 곳에서 변경되었습니다. 다시 불러온 뒤 시도해 주세요.',
  es: 'Esto cambió en otro lugar. Vuelve a cargarlo e inténtalo de nuevo.',
  fr: 'Ce contenu a été modifié ailleurs. Rechargez-le, puis réessayez.',
};

/**
 * Stands in for failures of the kind 'notFound' whose code has no entry of its own and doesn't end
 * in "_MISMATCH". SHARE_NOT_FOUND, for instance, has its own text, which also mentions that the
 * link may have expired, and so never gets this one.
 */
const gone: Record<OtherLanguage, string> = {
  zh: '内容不存在或已被删除。',
  ja: '見つかりません。削除された可能性があります。',
  ko: '찾을 수 없습니다. 이미 삭제되었을 수 있습니다.',
  es: 'No se encuentra. Puede que se haya eliminado.',
  fr: 'Introuvable : ce contenu a peut-être été supprimé.',
};

/**
 * Keyed by the code of the failure. The keys are plain strings, so the compiler doesn't notice a
 * misspelt one: its texts are just never found, and users read a shared text or English instead. A
 * name in braces is filled in by translated() from the metadata of the failure. It has to be spelt
 * the same in all five languages and must not be translated, because an unknown name is replaced
 * by nothing, which leaves a gap in the sentence.
 */
const translations: Record<string, Record<OtherLanguage, string>> = {
  AUTH_TOKEN_INVALID: signInAgain,
  AUTH_TOKEN_EXPIRED: signInAgain,
  AUTH_TOKEN_REUSE_DETECTED: signInAgain,
  AUTH_CREDENTIALS_INVALID: {
    zh: '邮箱或密码不正确。',
    ja: 'メールアドレスまたはパスワードが正しくありません。',
    ko: '이메일 또는 비밀번호가 올바르지 않습니다.',
    es: 'El correo o la contraseña no son correctos.',
    fr: 'L’adresse e-mail ou le mot de passe est incorrect.',
  },
  AUTH_CODE_INVALID: {
    zh: '验证码不正确。',
    ja: '認証コードが正しくありません。',
    ko: '인증번호가 올바르지 않습니다.',
    es: 'El código no es correcto.',
    fr: 'Ce code est incorrect.',
  },
  AUTH_CODE_EXPIRED: {
    zh: '验证码已失效，请重新获取。',
    ja: 'この認証コードはもう使えません。新しいコードを取得してください。',
    ko: '이 인증번호는 더 이상 쓸 수 없습니다. 새 인증번호를 받아 주세요.',
    es: 'Este código ya no es válido. Pide uno nuevo.',
    fr: 'Ce code n’est plus valable. Demandez-en un nouveau.',
  },
  RATE_LIMITED: {
    zh: '请 {retry_after_seconds} 秒后再试。',
    ja: '{retry_after_seconds} 秒後にもう一度お試しください。',
    ko: '{retry_after_seconds}초 후에 다시 시도해 주세요.',
    es: 'Espera {retry_after_seconds} segundos y vuelve a intentarlo.',
    fr: 'Patientez {retry_after_seconds} secondes, puis réessayez.',
  },
  ACCOUNT_OWNER_REQUIRED: {
    zh: '只有账号本人可以更改登录方式。',
    ja: 'ログイン方法を変更できるのは、アカウントの本人だけです。',
    ko: '로그인 방법은 계정 본인만 변경할 수 있습니다.',
    es: 'Solo el titular de la cuenta puede cambiar la forma de iniciar sesión.',
    fr: 'Seul le titulaire du compte peut modifier la façon de s’y connecter.',
  },
  AUTH_PASSWORD_INVALID: {
    zh: '密码需为 8 到 72 个字符。',
    ja: 'パスワードは 8～72 文字にしてください。',
    ko: '비밀번호는 8~72자여야 합니다.',
    es: 'La contraseña debe tener entre 8 y 72 caracteres.',
    fr: 'Le mot de passe doit comporter de 8 à 72 caractères.',
  },
  AUTH_PASSWORD_WRONG: {
    zh: '当前密码不正确。',
    ja: '現在のパスワードが正しくありません。',
    ko: '현재 비밀번호가 올바르지 않습니다.',
    es: 'La contraseña actual no es correcta.',
    fr: 'Le mot de passe actuel est incorrect.',
  },
  AUTH_INVITE_CODE_REQUIRED: {
    zh: '注册需要邀请码。',
    ja: '登録には招待コードが必要です。',
    ko: '가입하려면 초대 코드가 필요합니다.',
    es: 'Para registrarte necesitas un código de invitación.',
    fr: 'L’inscription nécessite un code d’invitation.',
  },
  AUTH_INVITE_CODE_INVALID: {
    zh: '邀请码无效或已被使用。',
    ja: 'この招待コードは無効か、すでに使われています。',
    ko: '초대 코드가 유효하지 않거나 이미 사용되었습니다.',
    es: 'El código de invitación no es válido o ya se ha usado.',
    fr: 'Ce code d’invitation n’est pas valable ou a déjà servi.',
  },
  AUTH_ACCOUNT_EXISTS: {
    zh: '这个邮箱已经注册过，请直接登录。',
    ja: 'このメールアドレスは登録済みです。ログインしてください。',
    ko: '이미 가입한 이메일입니다. 로그인해 주세요.',
    es: 'Ya tienes una cuenta con este correo. Inicia sesión.',
    fr: 'Vous avez déjà un compte avec cette adresse e-mail. Connectez-vous.',
  },
  AUTH_IDENTITY_TAKEN: {
    zh: '该账号信息已绑定到其他用户。',
    ja: 'すでに別のアカウントに登録されています。',
    ko: '이미 다른 계정에 연결되어 있습니다.',
    es: 'Ya está vinculado a otra cuenta.',
    fr: 'Cet identifiant est déjà lié à un autre compte.',
  },
  AUTH_IDENTITY_ALREADY_BOUND: {
    zh: '你的账号已绑定同类登录方式，不能再绑定一个。',
    ja: 'このアカウントには、同じ種類のログイン方法がすでに連携されています。',
    ko: '이 계정에는 같은 종류의 로그인 방법이 이미 연결되어 있습니다.',
    es: 'Tu cuenta ya tiene vinculado otro dato de este tipo.',
    fr: 'Votre compte est déjà lié à un autre identifiant de ce type.',
  },
  AUTH_OAUTH_EXPIRED: {
    zh: '微信登录已失效，请重新开始。',
    ja: 'WeChat ログインの有効期限が切れました。最初からやり直してください。',
    ko: 'WeChat 로그인이 만료되었습니다. 다시 시작해 주세요.',
    es: 'El inicio de sesión con WeChat ha caducado. Vuelve a empezar.',
    fr: 'La connexion WeChat a expiré. Recommencez.',
  },
  EMAIL_INVALID: {
    zh: '邮箱地址格式不正确。',
    ja: 'メールアドレスの形式が正しくありません。',
    ko: '이메일 주소 형식이 올바르지 않습니다.',
    es: 'Esta dirección de correo no es válida.',
    fr: 'Cette adresse e-mail n’est pas valable.',
  },
  PHONE_INVALID: {
    zh: '手机号格式不正确。',
    ja: '電話番号の形式が正しくありません。',
    ko: '휴대폰 번호 형식이 올바르지 않습니다.',
    es: 'Este número de teléfono no es válido.',
    fr: 'Ce numéro de téléphone n’est pas valable.',
  },
  USERNAME_INVALID: {
    zh: '用户名需为 1 到 64 个字符。',
    ja: 'ユーザー名は 1～64 文字にしてください。',
    ko: '사용자 이름은 1~64자여야 합니다.',
    es: 'El nombre de usuario debe tener entre 1 y 64 caracteres.',
    fr: 'Le nom d’utilisateur doit comporter de 1 à 64 caractères.',
  },
  AVATAR_INVALID: {
    zh: '头像需为不超过 2 MB 的 JPEG、PNG 或 WebP 图片。',
    ja: '画像は 2 MB までの JPEG、PNG、WebP にしてください。',
    ko: '이미지는 2MB 이하의 JPEG, PNG 또는 WebP 파일이어야 합니다.',
    es: 'La imagen debe ser JPEG, PNG o WebP y ocupar 2 MB como máximo.',
    fr: 'L’image doit être au format JPEG, PNG ou WebP et peser 2 Mo au plus.',
  },
  CONFERENCE_NAME_MISSING: {
    zh: '请填写会议名称。',
    ja: 'カンファレンスの名前を入力してください。',
    ko: '콘퍼런스 이름을 입력해 주세요.',
    es: 'Escribe el nombre del congreso.',
    fr: 'Saisissez le nom de la conférence.',
  },
  CONFERENCE_SLUG_INVALID: {
    zh: '会议标识只能使用小写字母、数字和单个连字符，且至少包含一个字母。',
    ja: 'アドレスに使えるのは、英小文字、数字、ハイフンです。ハイフンは連続して使えません。英字が 1 文字以上必要です。',
    ko: '주소에는 영문 소문자, 숫자, 하이픈만 쓸 수 있습니다. 하이픈은 연달아 쓸 수 없고, 영문자가 하나 이상 있어야 합니다.',
    es: 'La dirección solo admite minúsculas, números y guiones que no vayan seguidos, con al menos una letra.',
    fr: 'L’adresse n’accepte que des minuscules, des chiffres et des tirets qui ne se suivent pas, avec au moins une lettre.',
  },
  CONFERENCE_SLUG_TAKEN: {
    zh: '这个会议标识已被其他会议使用。',
    ja: 'このアドレスは別のカンファレンスで使われています。',
    ko: '다른 콘퍼런스에서 이미 사용 중인 주소입니다.',
    es: 'Otro congreso ya usa esta dirección.',
    fr: 'Une autre conférence utilise déjà cette adresse.',
  },
  CONFERENCE_ORGANIZER_NAME_PRIVATE: {
    zh: '主办方名称对所有人公开，请填写名称，不要填手机号或邮箱。',
    ja: '主催者名は誰でも見られます。電話番号やメールアドレスではなく、名前を入力してください。',
    ko: '주최자 이름은 누구나 볼 수 있습니다. 전화번호나 이메일 주소가 아닌 이름을 입력해 주세요.',
    es: 'Todo el mundo puede leer quién organiza el congreso. Escribe un nombre, no un teléfono ni un correo.',
    fr: 'Tout le monde peut lire le nom de l’organisateur. Indiquez un nom, pas un numéro de téléphone ni une adresse e-mail.',
  },
  CONFERENCE_SESSION_INCOMPLETE: {
    zh: '请填写标题和开始时间。',
    ja: 'タイトルと開始日時を入力してください。',
    ko: '제목과 시작 시간을 입력해 주세요.',
    es: 'Escribe un título y la hora de inicio.',
    fr: 'Indiquez un titre et l’heure de début.',
  },
  CONFERENCE_SESSION_LIVE: {
    zh: '这一场已在另一台设备上直播。',
    ja: 'このセッションはすでに別の端末からライブ中です。',
    ko: '이 세션은 이미 다른 기기에서 라이브 중입니다.',
    es: 'Esta sesión ya está en vivo desde otro dispositivo.',
    fr: 'Cette session est déjà en direct depuis un autre appareil.',
  },
  CONFERENCE_SESSION_HAS_MINUTES: {
    zh: '这一场已有纪要，请先撤下纪要。',
    ja: 'このセッションにはすでに議事録があります。先に外してください。',
    ko: '이미 요약이 있는 세션입니다. 먼저 연결을 해제해 주세요.',
    es: 'Esta sesión ya tiene actas. Quítalas primero.',
    fr: 'Cette session a déjà un compte rendu. Dissociez-le d’abord.',
  },
  PERIOD_INVALID: {
    zh: '结束时间早于开始时间。',
    ja: '終了日時が開始日時より前になっています。',
    ko: '종료 시간이 시작 시간보다 빠릅니다.',
    es: 'El fin es anterior al inicio.',
    fr: 'La fin précède le début.',
  },
  INVITE_CODE_USED: {
    zh: '这个邀请码刚刚已被使用。',
    ja: 'この招待コードはすでに使われました。',
    ko: '이 초대 코드는 이미 사용되었습니다.',
    es: 'Este código de invitación ya se ha usado.',
    fr: 'Ce code d’invitation a déjà servi.',
  },
  USER_HOTWORD_EXISTS: {
    zh: '列表中已有这个热词。',
    ja: 'この単語はすでに辞書にあります。',
    ko: '이미 목록에 있는 단어입니다.',
    es: 'Este término ya está en tu vocabulario.',
    fr: 'Ce terme figure déjà dans votre vocabulaire.',
  },
  USER_HOTWORD_LIMIT_EXCEEDED: {
    zh: '列表最多可包含 100 个热词。',
    ja: '辞書に登録できる単語は 100 件までです。',
    ko: '맞춤 단어는 최대 100개까지 등록할 수 있습니다.',
    es: 'Tu vocabulario admite 100 términos como máximo.',
    fr: 'Votre vocabulaire peut contenir 100 termes au plus.',
  },
  VOICEPRINT_SAMPLE_SILENT: {
    zh: '录音中没有声音。麦克风是否已静音？',
    ja: '音声が入っていません。マイクがミュートになっていませんか？',
    ko: '녹음에서 소리가 들리지 않습니다. 마이크가 음소거되어 있나요?',
    es: 'No se oye nada en la muestra. ¿Está silenciado el micrófono?',
    fr: 'On n’entend rien dans cet extrait. Le micro est-il coupé ?',
  },
  CHAT_MESSAGE_INVALID: {
    zh: '问题需为 1 到 20000 个字符。',
    ja: '質問は 1～20000 文字にしてください。',
    ko: '질문은 1~20000자여야 합니다.',
    es: 'La pregunta debe tener entre 1 y 20000 caracteres.',
    fr: 'La question doit comporter de 1 à 20000 caractères.',
  },
  SHARE_NOT_FOUND: {
    zh: '分享不存在或已过期。',
    ja: 'このリンクは存在しないか、有効期限が切れています。',
    ko: '이 링크는 존재하지 않거나 만료되었습니다.',
    es: 'Este enlace no existe o ha caducado.',
    fr: 'Ce lien n’existe pas ou a expiré.',
  },
  SIGNATURE_INVALID: {
    zh: '这个链接不完整。',
    ja: 'このリンクは一部が欠けています。',
    ko: '링크의 일부가 빠져 있습니다.',
    es: 'Este enlace está incompleto.',
    fr: 'Ce lien est incomplet.',
  },
  ADDRESS_EXPIRED: {
    zh: '链接已过期，请从记录中重新打开文件。',
    ja: 'リンクの有効期限が切れました。記録からファイルを開き直してください。',
    ko: '링크가 만료되었습니다. 기록에서 파일을 다시 열어 주세요.',
    es: 'Este enlace ha caducado. Vuelve a abrir el archivo desde su registro.',
    fr: 'Ce lien a expiré. Rouvrez le fichier depuis son moment.',
  },
  MOMENT_LINK_WITHOUT_TEXT: {
    zh: 'Parlevo 不会读取链接指向的网页。请把其中对你重要的内容保存为文字。',
    ja: 'リンク先のページは読み取れません。大切な部分はテキストとして保存してください。',
    ko: '링크의 웹페이지는 읽지 않습니다. 필요한 내용은 텍스트로 저장해 주세요.',
    es: 'Parlevo no lee las páginas enlazadas. Guarda como texto lo que te interesa.',
    fr: 'Parlevo ne lit pas les pages liées. Enregistrez comme texte ce qui compte pour vous.',
  },
  MOMENT_IMAGE_UNREADABLE: {
    zh: '暂时无法识别图片中的文字。',
    ja: '画像の中の文字はまだ読み取れません。',
    ko: '이미지 속 글자는 아직 읽을 수 없습니다.',
    es: 'Todavía no se puede leer el texto de las imágenes.',
    fr: 'Le texte des images ne peut pas encore être lu.',
  },
  MOMENT_PDF_WITHOUT_TEXT: {
    zh: '这个 PDF 中没有文字。扫描的页面是图片，暂时无法识别。',
    ja: 'この PDF には文字がありません。スキャンしたページは画像なので、まだ読み取れません。',
    ko: '이 PDF에는 텍스트가 없습니다. 스캔한 페이지는 이미지라서 아직 읽을 수 없습니다.',
    es: 'Este PDF no contiene texto. Las páginas escaneadas son imágenes y todavía no se pueden leer.',
    fr: 'Ce PDF ne contient pas de texte. Les pages numérisées sont des images, qui ne peuvent pas encore être lues.',
  },
  MOMENT_WITHOUT_TEXT: {
    zh: '没有找到可读取的文字。支持文本、Markdown 和 PDF 文件。',
    ja: '読み取れる文章がありません。テキスト、Markdown、PDF のファイルに対応しています。',
    ko: '읽을 수 있는 텍스트가 없습니다. 텍스트, Markdown, PDF 파일을 지원합니다.',
    es: 'No se encontró texto que se pueda leer. Se admiten archivos de texto, Markdown y PDF.',
    fr: 'Aucun texte lisible n’a été trouvé. Les fichiers texte, Markdown et PDF sont pris en charge.',
  },
  SPEECH_RECOGNITION_UNAVAILABLE: {
    zh: '没有转写稿：这台电脑未安装语音识别。录音已保存。',
    ja: '文字起こしはありません。このコンピューターには音声認識が入っていません。録音は保存されています。',
    ko: '녹취록이 없습니다. 이 컴퓨터에 음성 인식이 설치되어 있지 않습니다. 녹음은 저장되었습니다.',
    es: 'No hay transcripción porque este equipo no tiene reconocimiento de voz. La grabación está guardada.',
    fr: 'Il n’y a pas de transcription, car cet ordinateur n’a pas de reconnaissance vocale. L’enregistrement est sauvegardé.',
  },
  SPEECH_NOT_FOUND: {
    zh: '没有转写稿：未识别到说话声。录音已保存。',
    ja: '文字起こしはありません。話し声を認識できませんでした。録音は保存されています。',
    ko: '녹취록이 없습니다. 말소리를 인식하지 못했습니다. 녹음은 저장되었습니다.',
    es: 'No hay transcripción porque no se reconoció ninguna voz. La grabación está guardada.',
    fr: 'Il n’y a pas de transcription, car aucune parole n’a été reconnue. L’enregistrement est sauvegardé.',
  },
  SPEECH_NOT_UNDERSTOOD: {
    zh: '没有转写稿：没有听懂任何内容。Parlevo 能听懂{spoken_languages}。录音已保存。',
    ja: '文字起こしはありません。言葉を聞き取れませんでした。Parlevo が聞き取れる言語：{spoken_languages}。録音は保存されています。',
    ko: '녹취록이 없습니다. 알아들은 말이 없습니다. Parlevo가 알아듣는 언어: {spoken_languages}. 녹음은 저장되었습니다.',
    es: 'No hay transcripción porque no se entendió ninguna palabra. Parlevo entiende: {spoken_languages}. La grabación está guardada.',
    fr: 'Il n’y a pas de transcription, car aucun mot n’a été compris. Parlevo comprend : {spoken_languages}. L’enregistrement est sauvegardé.',
  },
  LIVE_NOT_UNDERSTOOD: {
    zh: '暂时没有听懂任何内容。Parlevo 能听懂{spoken_languages}。录音仍在继续。',
    ja: 'まだ言葉を聞き取れていません。Parlevo が聞き取れる言語：{spoken_languages}。録音は続いています。',
    ko: '아직 알아들은 말이 없습니다. Parlevo가 알아듣는 언어: {spoken_languages}. 녹음은 계속됩니다.',
    es: 'No se entiende ninguna palabra. Parlevo entiende: {spoken_languages}. La grabación continúa.',
    fr: 'Aucun mot n’est compris. Parlevo comprend : {spoken_languages}. L’enregistrement continue.',
  },
  RECORDING_NOT_ARRIVED: {
    zh: '录音尚未上传。请在录音所用的设备上打开 Parlevo，随后会自动上传。',
    ja: '録音はまだ届いていません。録音した端末で Parlevo を開くと、自動でアップロードされます。',
    ko: '녹음이 아직 도착하지 않았습니다. 녹음한 기기에서 Parlevo를 열면 자동으로 업로드됩니다.',
    es: 'La grabación aún no ha llegado. Abre Parlevo en el dispositivo con el que grabaste y se subirá.',
    fr: 'L’enregistrement n’est pas encore arrivé. Ouvrez Parlevo sur l’appareil qui l’a fait, et il sera envoyé.',
  },
  RECORDING_UNREADABLE: {
    zh: '没有转写稿：这台电脑无法读取这段录音。录音已保存。',
    ja: '文字起こしはありません。このコンピューターではこの録音を読み取れません。録音は保存されています。',
    ko: '녹취록이 없습니다. 이 컴퓨터에서 이 녹음을 읽을 수 없습니다. 녹음은 저장되었습니다.',
    es: 'No hay transcripción porque este equipo no puede leer la grabación. La grabación está guardada.',
    fr: 'Il n’y a pas de transcription, car cet ordinateur ne peut pas lire l’enregistrement. Celui-ci est sauvegardé.',
  },
  LIVE_TRANSCRIPTION_FAILED: {
    zh: '实时转写失败。录音仍在继续，结束后会转写。',
    ja: 'リアルタイム文字起こしに失敗しました。録音は続いています。文字起こしは録音後に行われます。',
    ko: '실시간 받아쓰기가 중단되었습니다. 녹음은 계속되며, 녹취록은 나중에 만들어집니다.',
    es: 'Falló la transcripción en vivo. La grabación continúa y se transcribirá después.',
    fr: 'La transcription en direct a échoué. L’enregistrement continue et sera transcrit ensuite.',
  },
  LIVE_MOMENT_DELETED: {
    zh: '这条记录已被删除，实时转写已结束。录音仍在继续。',
    ja: 'この記録は削除されたため、リアルタイム文字起こしを終了しました。録音は続いています。',
    ko: '이 기록이 삭제되어 실시간 받아쓰기가 끝났습니다. 녹음은 계속됩니다.',
    es: 'Este registro se eliminó y la transcripción en vivo ha terminado. La grabación continúa.',
    fr: 'Ce moment a été supprimé et la transcription en direct est terminée. L’enregistrement continue.',
  },
  DICTATION_FAILED: {
    zh: '未能识别你说的话，请重试。',
    ja: '音声を認識できませんでした。もう一度お試しください。',
    ko: '말을 인식하지 못했습니다. 다시 시도해 주세요.',
    es: 'No se pudo reconocer lo que dijiste. Inténtalo de nuevo.',
    fr: 'Vos paroles n’ont pas pu être reconnues. Réessayez.',
  },
  DICTATION_NOT_UNDERSTOOD: {
    zh: '没有识别到内容。语音输入支持{spoken_languages}。',
    ja: '言葉を認識できませんでした。音声入力の対応言語：{spoken_languages}。',
    ko: '인식된 말이 없습니다. 음성 입력 지원 언어: {spoken_languages}.',
    es: 'No se reconoció ninguna palabra. El dictado entiende: {spoken_languages}.',
    fr: 'Aucun mot n’a été reconnu. La dictée comprend : {spoken_languages}.',
  },
  MOMENT_PROCESSING: {
    zh: '正在根据这份转写稿生成纪要，请等待完成。',
    ja: 'この文字起こしから議事録を作成しています。完了までお待ちください。',
    ko: '이 녹취록을 요약하고 있습니다. 끝날 때까지 기다려 주세요.',
    es: 'Se está escribiendo el resumen de esta transcripción. Espera a que termine.',
    fr: 'Le compte rendu de cette transcription est en cours de rédaction. Attendez qu’il soit prêt.',
  },
  MOMENT_TRANSCRIPT_CONFLICT: {
    zh: '转写稿已在别处修改，请重新打开后再编辑。',
    ja: '文字起こしがほかの場所で変更されました。開き直して、もう一度編集してください。',
    ko: '다른 곳에서 녹취록이 바뀌었습니다. 다시 열어 편집해 주세요.',
    es: 'La transcripción cambió en otro lugar. Vuelve a abrirla y edítala de nuevo.',
    fr: 'La transcription a été modifiée ailleurs. Rouvrez-la avant de la corriger.',
  },
  DISK_FULL: {
    zh: '磁盘空间已用完，内容未能保存。请清理空间后重试。',
    ja: 'ディスクの空き容量がないため、保存できませんでした。空きを増やしてから、もう一度お試しください。',
    ko: '디스크 공간이 없어 저장하지 못했습니다. 공간을 확보한 후 다시 시도해 주세요.',
    es: 'No queda espacio en el disco y no se ha podido guardar. Libera espacio e inténtalo de nuevo.',
    fr: 'Il n’y a plus d’espace sur le disque, rien n’a donc été enregistré. Libérez de l’espace, puis réessayez.',
  },
  INTERNAL_ERROR: {
    zh: '服务出错了，请稍后重试。',
    ja: 'サービスで問題が発生しました。もう一度お試しください。',
    ko: '서비스에 문제가 발생했습니다. 다시 시도해 주세요.',
    es: 'Algo ha fallado en el servicio. Inténtalo de nuevo.',
    fr: 'Le service a rencontré un problème. Réessayez.',
  },
};

/** The first language of an Accept-Language header that the client has. */
export function clientLanguage(acceptedLanguages: string): ClientLanguage {
  // Only the first two letters of each entry count, which cuts off regions, scripts and weights:
  // "fr-CH, en;q=0.9" becomes "fr" and "en", and "zh-Hant-TW" becomes "zh". The order in which the
  // header lists them decides, not the weights. Trimming has to come before the cut, or " en"
  // after a comma would turn into a space and an "e".
  const languages = acceptedLanguages.split(',').map((language) => language.trim().slice(0, 2));
  // English is asked for by name because signInAgain has no such key. Without that, "en, fr" would
  // skip the reader's first choice and answer in French. Languages that the client lacks are
  // passed over: "de, es, en" gives "es".
  const first = languages.find((language) => language === 'en' || language in signInAgain);
  // The test above lets through nothing but "en" and the keys of OtherLanguage, which is what
  // makes the cast hold. A header that names none of them, or an empty one, ends in English.
  return (first as ClientLanguage | undefined) ?? 'en';
}

/** In the language of an Accept-Language header; undefined where English holds. */
export function translated(
  { code, kind, metadata }: Pick<Failure, 'code' | 'kind' | 'metadata'>,
  acceptedLanguages = '',
): string | undefined {
  // The order matters: the code's own entry comes first, then the ending of the code, and the kind
  // last. A 'notFound' failure whose code ends in "_MISMATCH" thus reads as changed elsewhere, not
  // as gone. Failures that match none of the three have no texts at all, whatever the language,
  // and stay English.
  const texts =
    translations[code] ??
    (code.endsWith('_MISMATCH') ? changedElsewhere : kind === 'notFound' ? gone : undefined);
  // A call without a header gets the empty default, which clientLanguage() answers with English.
  // The language is kept because the names of spoken languages below have to be in the same one as
  // the sentence around them.
  const language = clientLanguage(acceptedLanguages);
  // The cast hides that the language may be 'en'. No entry has that key, so the lookup then gives
  // undefined, just as it does when there are no texts, and the function returns undefined. An
  // English column would change that: it would replace the text that came with the failure.
  const text = texts?.[language as OtherLanguage];
  // RATE_LIMITED with retry_after_seconds "30" reads "Espera 30 segundos y vuelve a intentarlo."
  // in Spanish. The replacement is a function, so a "$&" inside a metadata value is inserted as it
  // stands and not taken for a pattern. The spoken languages arrive as codes joined by commas:
  // "en,zh" becomes "anglais et chinois" in a French sentence. Metadata that is missing leaves an
  // empty string, never the braces.
  return text?.replace(/\{(\w+)\}/g, (_placeholder, name: string) =>
    name === 'spoken_languages'
      ? languageNames(metadata[name]?.split(','), language)
      : (metadata[name] ?? ''),
  );
}

/** "English and Chinese", of their codes. */
export function languageNames(codes: readonly string[] = [], language: ClientLanguage = 'en'): string {
  // Names the languages in the reader's own: "zh" is "Chinese" for 'en' and "chinois" for 'fr'.
  // Each code has to be a well-formed language tag, since of() throws a RangeError for others.
  // That includes a code with a space before it, so a list that is split at its commas must not
  // have spaces after them.
  const names = new Intl.DisplayNames(language, { type: 'language' });
  // The list format adds the commas and the "and" of the language: "en", "zh" and "ja" give
  // "English, Chinese, and Japanese". One code gives just its name, and no codes give an empty
  // string, which is also what the default for missing codes leads to. The order of the codes is
  // kept. A well-formed code without a known name appears as the code itself.
  return new Intl.ListFormat(language).format(codes.map((code) => names.of(code) ?? code));
}

/** The failure as a message, in the language of whoever reads it. */
export function translatedMessage(
  failure: Failure,
  traceId: string,
  acceptedLanguages: string,
): MessageShape<typeof ErrorSchema> {
  // The message is built with its English text first, so there is something to fall back on. The
  // trace id goes in here and plays no part in the translation.
  const message = failure.toMessage(traceId);
  // Only the text is exchanged; whatever else toMessage() has filled in goes out as it is, so
  // clients can go by the same code in each language. Where translated() returns undefined, for
  // English readers as well as for codes without texts, the text from toMessage() stays.
  message.message = translated(failure, acceptedLanguages) ?? message.message;
  return message;
}
