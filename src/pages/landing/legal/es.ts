// DRAFT for the operator to review and approve. The Simplified Chinese text governs: change it first, then this one.
// Encrypted transmission, audited logs, backups and the response to incidents are up to the operator.
import type { LegalDocuments } from './legalDocument';

/**
 * Supplies the Spanish wording of the privacy policy and the terms of use as plain data, with no
 * logic of its own. Each document is an ordered list of sections whose content mixes paragraph
 * strings with objects for label-and-text rows, bullets, or a sentence split around the contact
 * address. That split sentence opens its parenthesis in beforeMail and closes it in afterMail, so
 * edit both halves together; noContactEmail is wording for an installation with no address set.
 * Section ids are unique only within one document, since scope, ai and updates occur in both.
 * Title numbers are typed by hand, so inserting or moving a section means renumbering those after
 * it.
 */
export const legalDocumentsEs: LegalDocuments = {
  noContactEmail: 'aún sin configurar en esta instalación',
  privacy: {
    eyebrow: 'PRIVACIDAD / INFORMACIÓN PERSONAL',
    summary:
      'Esta política explica cómo tratamos la información personal en las cuentas, la grabación y la transcripción, los resúmenes con IA, las huellas de voz y la difusión de congresos.',
    sections: [
      {
        id: 'scope',
        title: '1. Ámbito de aplicación',
        content: [
          'Esta política se aplica al sitio web, la aplicación de escritorio y la aplicación móvil de Parlevo, así como a los servicios relacionados. Orvanta (en adelante, «nosotros») trata la información personal que se recoge en ellos y responde de ese tratamiento.',
          'Es posible que otra empresa ofrezca alguna función dentro del servicio. Esa empresa es responsable de cómo trata allí tu información, conforme a sus propias normas.',
        ],
      },
      {
        id: 'collection',
        title: '2. Qué recogemos y para qué',
        content: [
          'Tratamos la información personal de forma lícita, leal y de buena fe. Recogemos solo la que una función necesita y únicamente para los fines que se indican aquí.',
          {
            rows: [
              [
                'Cuenta e inicio de sesión',
                'Número de teléfono, código recibido por SMS, correo electrónico, nombre de usuario, avatar y código de invitación, además del identificador y el perfil público que devuelve otra plataforma cuando inicias sesión a través de ella. Los usamos para crear tu cuenta, comprobar que eres tú y proteger la cuenta.',
              ],
              [
                'Grabación, transcripción y resúmenes',
                'Audio, nombre del archivo, duración, hora de la grabación, transcripción, etiquetas de hablantes, tus correcciones, resúmenes, decisiones, tareas, preguntas y respuestas, y los textos, imágenes, archivos y enlaces que añades. Los usamos para guardar y transcribir tus registros, redactar los resúmenes y responder a tus preguntas sobre ellos.',
              ],
              [
                'Huellas de voz y personalización',
                'Muestras de voz, rasgos de la huella de voz y nombres de hablantes que activas o confirmas; las relaciones, los objetivos, el vocabulario, los perfiles y el historial de conversaciones que creas o confirmas, y lo que tus registros dicen de ti. Los usamos para reconocer a los hablantes y adaptar los resultados a ti. Las huellas de voz son información personal sensible y solo se activan con tu consentimiento expreso e independiente: guardamos los rasgos de una voz solo cuando has grabado una muestra de ella o has puesto nombre a quien habla. Una huella de voz se conserva hasta que la eliminas, aunque la grabación se elimine antes.',
              ],
              [
                'Congresos y difusión pública',
                'Nombre, organizador, programa, lugar y sitio web del congreso, ponentes y organizaciones a las que pertenecen, y las transcripciones en directo, los resúmenes o los enlaces compartidos que haces públicos. Los usamos para mostrar las páginas de los congresos y difundir lo que decides publicar.',
              ],
              [
                'Dispositivo, registros técnicos y seguridad',
                'Dirección IP, tipo de navegador y de dispositivo, sistema operativo, ruta de las páginas, hora de acceso, identificadores de seguimiento de las solicitudes, información sobre errores y los registros de operaciones necesarios. Los usamos para mantener el servicio en marcha, diagnosticar fallos, prevenir ataques, detectar usos indebidos y proteger los datos.',
              ],
            ],
          },
          'Conservamos los comentarios que nos envías para mejorar el servicio. No pedimos acceso a tus contactos, a tu ubicación precisa ni a la cámara. Si una función llega a necesitar un permiso nuevo, primero te explicamos para qué sirve y después te lo pedimos.',
        ],
      },
      {
        id: 'permissions',
        title: '3. Micrófono, audio del sistema y personas grabadas',
        content: [
          'Solo pedimos acceso al micrófono cuando inicias una grabación, registras una huella de voz o dictas un texto, o cuando decides permitirlo de antemano. El sonido que reproduce tu ordenador o una pestaña del navegador solo se capta si lo eliges como fuente de una grabación; la imagen de la pantalla no se graba nunca. Puedes retirar estos permisos en cualquier momento en los ajustes del navegador o del sistema. Sin el micrófono se detienen la grabación con él y su transcripción en directo, el dictado y el registro de huellas de voz; las demás funciones siguen disponibles.',
          'Antes de grabar, subir o publicar algo, informa a las demás personas grabadas y obtén su consentimiento cuando sea necesario.',
        ],
      },
      {
        id: 'ai',
        title: '4. Reconocimiento de voz e IA',
        content: [
          'El reconocimiento de voz y la IA convierten lo que envías en transcripciones, resúmenes, tareas, estructuras de conocimiento, respuestas y sugerencias. Estos resultados pueden contener errores. Compruébalos con el material original antes de publicarlos o de basar en ellos una decisión.',
          'Ninguna decisión que te afecte de forma significativa se toma solo mediante un tratamiento automatizado. Antes de usar datos que permitan identificarte para entrenar modelos o para cualquier otro fin nuevo, te informamos y te pedimos autorización.',
        ],
      },
      {
        id: 'sharing',
        title: '5. Comunicación a terceros',
        content: [
          'No vendemos información personal. Quienes la tratan por encargo nuestro solo pueden hacerlo según nuestras instrucciones y están obligados a mantener la confidencialidad.',
          'Cuando inicias sesión a través de otra plataforma, esta trata tu información conforme a sus propias normas.',
          'Solo revelamos información personal a terceros cuando la ley lo permite. La revelación sigue siendo posible en los casos en que la ley no exige consentimiento.',
          'Las páginas públicas de congresos y los enlaces compartidos están abiertos a cualquiera que llegue a ellos. Comprueba su contenido antes de publicarlos o reenviarlos.',
        ],
      },
      {
        id: 'storage',
        title: '6. Conservación y transferencias internacionales',
        content: [
          'Conservamos la información personal solo durante el tiempo que exigen sus fines. Cuando eliminas registros, huellas de voz, perfiles de personas u otros contenidos, los borramos o los anonimizamos según los ciclos de las copias de seguridad y la ley. Los datos que la ley obliga a conservar, como los de transacciones y los registros de red, se guardan durante el plazo legal.',
          'En los servicios que se ofrecen en China continental, los datos permanecen en principio en China. Si es necesario transferirlos al extranjero, antes realizamos la evaluación, la certificación o el contrato tipo que exige la ley, te informamos del destinatario, los fines, los tipos de datos y la forma de ejercer tus derechos, y obtenemos tu consentimiento específico cuando se requiere.',
        ],
      },
      {
        id: 'storage-tech',
        title: '7. Almacenamiento en tu navegador',
        content: [
          'El almacenamiento local y el de sesión del navegador guardan tus credenciales de inicio de sesión, las preferencias de idioma y tema, el estado de la interfaz y datos de un solo uso para verificar un inicio de sesión. Si los borras, se cierra tu sesión o se restablecen tus preferencias. Las grabaciones que aún no se han subido también esperan en el navegador: si borras sus datos, se pierden para siempre. Una cookie indica a nuestro servicio que ya has iniciado sesión en este navegador, para que puedas entrar aunque otros intenten adivinar tu contraseña.',
          'No usamos cookies publicitarias de terceros ni publicidad dirigida entre sitios web. Si algún día añadimos análisis que no sean esenciales, antes te los explicaremos y podrás elegir.',
        ],
      },
      {
        id: 'security',
        title: '8. Seguridad',
        content: [
          'Protegemos la información personal con cifrado de las transmisiones, control de accesos, separación de permisos, auditoría de registros, copias de seguridad y un plan de respuesta a incidentes. Los administradores pueden consultar las cuentas; cada consulta queda registrada.',
          'Si un incidente afecta a tu información personal, te comunicamos qué ha ocurrido y qué puedes hacer mediante un aviso en el producto, un correo electrónico, un SMS o un anuncio público.',
        ],
      },
      {
        id: 'rights',
        title: '9. Tus derechos',
        content: [
          'En el producto puedes consultar, corregir o eliminar tus registros, huellas de voz, vocabulario y perfiles de personas, consultar los datos de tu cuenta y cambiar tu nombre de usuario, tu avatar y tu contraseña. A través de los datos de contacto de esta página también puedes solicitar el acceso a tu información personal, una copia, su corrección, su ampliación o su eliminación, retirar un consentimiento, limitar o rechazar un tratamiento, pedir que te expliquemos nuestras normas o solicitar la eliminación de tu cuenta.',
          'Comprobamos tu identidad antes de atender una solicitud. Retirar un consentimiento no afecta a los tratamientos lícitos ya realizados.',
        ],
      },
      {
        id: 'minors',
        title: '10. Menores',
        content: [
          'El servicio está pensado para personas adultas y organizaciones. No se dirige a menores de 14 años.',
          'Solo tratamos la información personal de un menor con el consentimiento de su padre, madre o tutor. Si crees que tenemos información de un menor sin ese consentimiento, avísanos para que podamos comprobarlo y eliminarla.',
        ],
      },
      {
        id: 'updates',
        title: '11. Cambios y contacto',
        content: [
          'Cuando cambia esta política, publicamos la nueva versión en esta página y anunciamos los cambios importantes de forma destacada. Si la ley exige un nuevo consentimiento, lo obtenemos antes de continuar con el tratamiento.',
          {
            beforeMail:
              'Envía tus preguntas, reclamaciones y solicitudes por correo electrónico a nuestra dirección de contacto (',
            afterMail: '). Una vez comprobada tu identidad, respondemos dentro del plazo legal.',
          },
        ],
      },
    ],
  },
  terms: {
    eyebrow: 'TÉRMINOS / NORMAS DE USO',
    summary:
      'Estos términos recogen tus derechos, tus responsabilidades y los límites de uso al grabar, transcribir, crear resúmenes con IA y difundir congresos.',
    sections: [
      {
        id: 'scope',
        title: '1. Acuerdo y ámbito de aplicación',
        content: [
          'Estos términos son un acuerdo entre tú y Orvanta (en adelante, «nosotros») sobre el sitio web, la aplicación de escritorio y la aplicación móvil de Parlevo, así como sobre los servicios relacionados. Al registrarte, iniciar sesión o usar el servicio, aceptas estos términos y la Política de privacidad.',
          'Si usas el servicio en nombre de una organización, confirmas que tienes autoridad para aceptar estos términos por ella.',
        ],
      },
      {
        id: 'service',
        title: '2. El servicio',
        content: [
          'El servicio ofrece grabación y subida de audio, transcripción en directo o posterior, resúmenes y respuestas con IA, huellas de voz y reconocimiento de hablantes, perfiles de personas y vocabulario, y páginas de congresos con contenido público en directo y enlaces para compartir.',
          'Las funciones que aún están en pruebas pueden cambiar o retirarse.',
        ],
      },
      {
        id: 'account',
        title: '3. Tu cuenta',
        content: [
          {
            bullets: [
              'Facilita información verdadera y mantenla al día.',
              'Protege tus credenciales y dispositivos. No cedas tu cuenta ni la compartas.',
              'Lo que se haga con tu cuenta se considera hecho por ti. Si detectas un uso indebido, avísanos de inmediato.',
              'Podemos limitar, suspender o cerrar las cuentas sobre las que haya sospechas fundadas de fraude, ataques, registro masivo u otros daños al servicio.',
            ],
          },
        ],
      },
      {
        id: 'recording',
        title: '4. Grabación y consentimiento',
        content: [
          'Graba, sube, procesa y publica solo contenidos que tengas derecho a utilizar.',
          'Antes de una grabación, una emisión pública en directo, un reconocimiento de huellas de voz o una difusión, informa a todas las personas afectadas y pide su consentimiento. Si no lo haces, asumes las consecuencias.',
          'No grabes conversaciones privadas de otras personas ni uses el servicio para vigilar, acosar o discriminar.',
        ],
      },
      {
        id: 'content',
        title: '5. Tu contenido',
        content: [
          'Conservas los derechos sobre tu contenido. Mientras dure el servicio, nos concedes una licencia no exclusiva, limitada a las funciones que elijas y a nuestras obligaciones legales, para almacenarlo, copiarlo, convertirlo, transcribirlo, analizarlo, mostrarlo y transmitirlo, y para generar resultados a partir de él.',
          'Respondes de los derechos sobre tu contenido y del alcance con que lo publicas. Otras personas pueden abrir, guardar y reenviar las páginas públicas y los enlaces compartidos.',
          'No adquirimos la propiedad de tu contenido. Cuando termina el servicio, lo tratamos conforme a la Política de privacidad, a lo que hayas eliminado y a la ley.',
        ],
      },
      {
        id: 'ai',
        title: '6. Resultados de la IA',
        content: [
          'Los resultados de la IA pueden ser incompletos, erróneos o inadecuados para tu propósito. Ir a la fuente y comparar con el texto original ayuda a comprobarlos, pero no sustituye tu propio criterio.',
          'Un resultado de la IA nunca debe ser la única base de una decisión médica, jurídica, financiera, de contratación, de seguridad o de otro tipo de alto riesgo. Comprueba la grabación y el texto antes de publicar un resultado o de actuar en función de él.',
        ],
      },
      {
        id: 'conduct',
        title: '7. Conductas prohibidas',
        content: [
          'Al usar el servicio, no puedes:',
          {
            bullets: [
              'infringir la ley ni perjudicar el interés público;',
              'vulnerar los derechos de otras personas, como su privacidad, sus datos personales, su reputación, sus secretos comerciales o su propiedad intelectual;',
              'difundir código malicioso, atacar o escanear el servicio, ni intentar eludir la autenticación, los permisos o las medidas de seguridad;',
              'extraer contenidos de forma masiva, aplicar ingeniería inversa, alquilar o revender el servicio, ni hacer llamadas automáticas en gran volumen sin permiso;',
              'publicar contenidos falsos, dañinos o no deseados, suplantar a otras personas ni cometer fraude.',
            ],
          },
        ],
      },
      {
        id: 'ip',
        title: '8. Propiedad intelectual',
        content: [
          'Salvo el contenido de los usuarios, todo lo que compone Parlevo, incluidos el software, la interfaz, el diseño, los textos, los gráficos, las marcas, el código y las capacidades de los modelos, nos pertenece a nosotros o a los titulares de los derechos. Sin permiso por escrito no puedes copiarlo, replicarlo en otro sitio ni eliminar los avisos de propiedad.',
        ],
      },
      {
        id: 'changes',
        title: '9. Interrupción y fin del servicio',
        content: [
          'El servicio puede interrumpirse por mantenimiento, averías, incidentes de seguridad, fuerza mayor o cambios legales. Avisamos con antelación de las interrupciones importantes que podamos prever.',
          'Si incumples estos términos, podemos, según la gravedad, advertirte, retirar contenidos, limitar funciones, o suspender o poner fin a tu uso del servicio. Puedes dejar de usarlo en cualquier momento y eliminar contenidos desde las funciones del producto. Para retirar autorizaciones o solicitar la eliminación de tu cuenta, ponte en contacto con nosotros.',
        ],
      },
      {
        id: 'liability',
        title: '10. Responsabilidad',
        content: [
          'Nada en estos términos te priva de los derechos que la ley te garantiza. Haz tus propias copias de los contenidos importantes y comprueba los resultados de la IA y lo que haces público.',
          'En la medida en que la ley lo permita, no respondemos de los fallos causados por servicios de terceros, líneas de comunicación, dispositivos de los usuarios, incumplimientos de los usuarios, fuerza mayor u otras causas ajenas a nuestro control razonable. Salvo el contenido de los usuarios, los datos, la tecnología y la propiedad intelectual relacionados con el servicio nos pertenecen.',
        ],
      },
      {
        id: 'law',
        title: '11. Ley aplicable y conflictos',
        content: [
          'Estos términos se rigen por la ley de China continental. Los conflictos se intentan resolver primero mediante negociación. Si no hay acuerdo, se someten al tribunal popular competente del domicilio de la entidad que opera Orvanta, sin perjuicio de las normas imperativas sobre conflictos de consumo.',
        ],
      },
      {
        id: 'updates',
        title: '12. Cambios y contacto',
        content: [
          'Anunciamos de forma destacada los cambios que afectan a tus derechos y te damos tiempo para revisarlos. Si sigues usando el servicio después de su entrada en vigor, los aceptas, salvo que la ley exija un consentimiento específico.',
          {
            beforeMail:
              'Si tienes preguntas sobre estos términos, el tratamiento de los contenidos o tu cuenta, escríbenos por correo electrónico a nuestra dirección de contacto (',
            afterMail: ').',
          },
        ],
      },
    ],
  },
};
