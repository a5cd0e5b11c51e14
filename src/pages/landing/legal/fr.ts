// DRAFT for the operator to review and approve. The Simplified Chinese text governs: change it first, then this one.
// Encrypted transmission, audited logs, backups and the response to incidents are up to the operator.
import type { LegalDocuments } from './legalDocument';

export const legalDocumentsFr: LegalDocuments = {
  noContactEmail: 'pas encore disponible sur cette installation',
  privacy: {
    eyebrow: 'CONFIDENTIALITÉ / DONNÉES PERSONNELLES',
    summary:
      'Cette politique explique comment nous traitons les données personnelles dans les comptes, l’enregistrement et la transcription, les comptes rendus par IA, les empreintes vocales et le partage de conférences.',
    sections: [
      {
        id: 'scope',
        title: '1. Champ d’application',
        content: [
          'Cette politique s’applique au site web, à l’application de bureau et à l’application mobile de Parlevo ainsi qu’aux services associés. Orvanta (ci-après « nous ») traite les données personnelles qui y sont recueillies et en est responsable.',
          'Certaines fonctions du service peuvent être proposées par un tiers. Celui-ci répond lui-même de la manière dont il y traite vos données, selon ses propres règles.',
        ],
      },
      {
        id: 'collection',
        title: '2. Données recueillies et finalités',
        content: [
          'Nous traitons les données personnelles de manière licite, loyale et de bonne foi. Nous ne recueillons que celles dont une fonction a besoin, et seulement pour les finalités indiquées ici.',
          {
            rows: [
              [
                'Compte et connexion',
                'Numéro de téléphone, code reçu par SMS, adresse e-mail, nom d’utilisateur, avatar et code d’invitation, ainsi que, si vous vous connectez par une autre plateforme, l’identifiant et le profil public qu’elle transmet. Ces données servent à créer votre compte, à vérifier qu’il s’agit bien de vous et à protéger le compte.',
              ],
              [
                'Enregistrement, transcription et comptes rendus',
                'Audio, nom du fichier, durée, heure d’enregistrement, transcription, repères des intervenants, vos corrections, comptes rendus, décisions, tâches, questions et réponses, ainsi que les textes, images, fichiers et liens que vous ajoutez. Ces données servent à conserver et à transcrire vos enregistrements, à rédiger les comptes rendus et à répondre aux questions que vous posez à leur sujet.',
              ],
              [
                'Empreintes vocales et personnalisation',
                'Échantillons de voix, caractéristiques vocales et noms d’intervenants que vous activez ou confirmez, relations, objectifs, vocabulaire, profils et historique des conversations que vous créez ou confirmez, ainsi que ce que vos enregistrements disent de vous. Ces données servent à reconnaître les intervenants et à adapter les résultats à votre situation. Les empreintes vocales sont des données personnelles sensibles : elles ne sont activées qu’avec votre consentement distinct. Nous ne conservons les caractéristiques d’une voix que si vous en avez enregistré un échantillon ou nommé l’intervenant. Une empreinte vocale est gardée jusqu’à ce que vous la supprimiez, même si l’enregistrement est supprimé avant.',
              ],
              [
                'Conférences et partage public',
                'Nom, organisateur, programme, lieu et site web de la conférence, orateurs et organisations auxquelles ils appartiennent, ainsi que les transcriptions en direct, les comptes rendus ou les liens de partage que vous rendez publics. Ces données servent à afficher les pages des conférences et à partager ce que vous choisissez de publier.',
              ],
              [
                'Appareil, journaux et sécurité',
                'Adresse IP, type de navigateur et d’appareil, système d’exploitation, chemin des pages, heure d’accès, identifiants de suivi des requêtes, informations sur les erreurs et journaux d’opérations nécessaires. Ces données servent à faire fonctionner le service, à diagnostiquer les pannes, à prévenir les attaques, à détecter les abus et à protéger les données.',
              ],
            ],
          },
          'Nous conservons les avis que vous nous envoyez, afin d’améliorer le service. Nous ne demandons accès ni à vos contacts, ni à votre position précise, ni à votre appareil photo. Si une fonction nécessite un jour une nouvelle autorisation, nous vous en expliquons d’abord la raison, puis nous vous la demandons.',
        ],
      },
      {
        id: 'permissions',
        title: '3. Microphone, audio du système et personnes enregistrées',
        content: [
          'Nous ne demandons l’accès au microphone que lorsque vous lancez un enregistrement, créez une empreinte vocale ou dictez un texte, ou lorsque vous choisissez de l’autoriser à l’avance. Le son que joue votre ordinateur ou un onglet du navigateur n’est capté que si vous le choisissez comme source d’un enregistrement ; l’image de votre écran n’est jamais enregistrée. Vous pouvez révoquer ces accès à tout moment dans les réglages du navigateur ou du système. Sans microphone, l’enregistrement par celui-ci et sa transcription en direct, la dictée et la création d’empreintes vocales s’arrêtent ; les autres fonctions restent disponibles.',
          'Avant d’enregistrer, d’importer ou de publier un contenu, vous devez informer les autres personnes enregistrées et obtenir leur consentement lorsqu’il est nécessaire.',
        ],
      },
      {
        id: 'ai',
        title: '4. Reconnaissance vocale et IA',
        content: [
          'La reconnaissance vocale et l’IA transforment ce que vous soumettez en transcriptions, comptes rendus, tâches, structures de connaissances, réponses et suggestions. Ces résultats peuvent contenir des erreurs. Vérifiez-les à la source avant de les publier ou de fonder une décision sur eux.',
          'Aucune décision ayant un effet important sur vous ne repose sur un traitement uniquement automatisé. Avant d’utiliser des données permettant de vous identifier pour entraîner des modèles ou pour toute autre finalité nouvelle, nous vous en informons et vous demandons votre autorisation.',
        ],
      },
      {
        id: 'sharing',
        title: '5. Partage et divulgation',
        content: [
          'Nous ne vendons pas les données personnelles. Nous faisons appel à des sous-traitants pour le stockage et le calcul dans le cloud, l’envoi de SMS, l’authentification à la connexion, la reconnaissance vocale, le traitement par IA et la sécurité opérationnelle. Ils n’agissent que sur nos instructions et sont tenus à la confidentialité.',
          'Lorsque vous vous connectez par une autre plateforme, celle-ci traite vos données selon ses propres règles.',
          'Nous ne divulguons des données personnelles à d’autres que dans les cas où la loi le permet. La divulgation reste possible lorsque la loi n’exige pas de consentement.',
          'Les pages publiques de conférences et les liens de partage sont ouverts à toute personne qui y accède. Vérifiez leur contenu avant de les publier ou de les transmettre.',
        ],
      },
      {
        id: 'storage',
        title: '6. Conservation et transferts internationaux',
        content: [
          'Nous ne conservons les données personnelles qu’aussi longtemps que leurs finalités l’exigent. Une fois que vous avez supprimé des enregistrements, des empreintes vocales, des profils de personnes ou d’autres contenus, nous les effaçons ou les anonymisons au rythme des cycles de sauvegarde et conformément à la loi. Les données dont la loi impose la conservation, comme celles des transactions et les journaux réseau, sont gardées pendant la durée légale.',
          'Pour les services proposés en Chine continentale, les données restent en principe en Chine. Si un transfert à l’étranger est nécessaire, nous procédons d’abord à l’évaluation, à la certification ou au contrat type que la loi exige, nous vous indiquons le destinataire, les finalités, les types de données et la manière d’exercer vos droits, et nous recueillons votre consentement distinct lorsqu’il est requis.',
        ],
      },
      {
        id: 'storage-tech',
        title: '7. Stockage dans votre navigateur',
        content: [
          'Le stockage local et le stockage de session de votre navigateur contiennent vos identifiants de connexion, vos préférences de langue et de thème, l’état de l’interface et des données à usage unique qui vérifient une connexion. Si vous les effacez, vous êtes déconnecté ou vos préférences sont réinitialisées. Les enregistrements qui n’ont pas encore été envoyés attendent aussi dans votre navigateur : effacer ses données les supprime définitivement. Un cookie indique à notre service que vous vous êtes déjà connecté avec ce navigateur, afin que vous puissiez vous connecter même pendant que d’autres tentent de deviner votre mot de passe.',
          'Nous n’utilisons ni cookies publicitaires de tiers, ni publicité ciblée d’un site à l’autre. Si nous ajoutons un jour des mesures d’audience non essentielles, nous vous les expliquons et vous laissons d’abord le choix.',
        ],
      },
      {
        id: 'security',
        title: '8. Sécurité',
        content: [
          'Nous protégeons les données personnelles par le chiffrement des transmissions, le contrôle des accès, la séparation des droits, l’audit des journaux, des sauvegardes et un plan de réponse aux incidents. Les administrateurs peuvent consulter les comptes ; chaque consultation est consignée.',
          'Si un incident touche vos données personnelles, nous vous indiquons ce qui s’est passé et ce que vous pouvez faire, par un avis dans le produit, un e-mail, un SMS ou une annonce publique.',
        ],
      },
      {
        id: 'rights',
        title: '9. Vos droits',
        content: [
          'Dans le produit, vous pouvez consulter, corriger ou supprimer vos enregistrements, vos empreintes vocales, votre vocabulaire et les profils de personnes, consulter les données de votre compte et changer votre nom d’utilisateur, votre avatar et votre mot de passe. Les coordonnées figurant sur cette page vous permettent aussi de demander l’accès à vos données personnelles, leur copie, leur correction, leur complément ou leur suppression, le retrait d’un consentement, la limitation ou le refus d’un traitement, une explication de nos règles ou la suppression de votre compte.',
          'Nous vérifions votre identité avant de donner suite à une demande. Le retrait d’un consentement ne remet pas en cause les traitements licites effectués auparavant.',
        ],
      },
      {
        id: 'minors',
        title: '10. Mineurs',
        content: [
          'Le service est destiné aux adultes et aux organisations. Il ne s’adresse pas aux enfants de moins de 14 ans.',
          'Nous ne traitons les données personnelles d’un enfant qu’avec le consentement de son représentant légal. Si vous pensez que nous en détenons sans ce consentement, signalez-le-nous : nous vérifierons et les supprimerons.',
        ],
      },
      {
        id: 'updates',
        title: '11. Modifications et contact',
        content: [
          'Lorsque cette politique change, nous publions la nouvelle version sur cette page et annonçons les modifications importantes de manière bien visible. Lorsque la loi exige un nouveau consentement, nous le recueillons avant de poursuivre le traitement.',
          {
            beforeMail:
              'Pour toute question, réclamation ou demande, écrivez-nous par e-mail à notre adresse de contact (',
            afterMail:
              '). Après avoir vérifié votre identité, nous répondons dans le délai prévu par la loi.',
          },
        ],
      },
    ],
  },
  terms: {
    eyebrow: 'CONDITIONS / RÈGLES D’UTILISATION',
    summary:
      'Ces conditions définissent vos droits, vos responsabilités et les limites d’utilisation de l’enregistrement, de la transcription, des comptes rendus par IA et du partage de conférences.',
    sections: [
      {
        id: 'scope',
        title: '1. Accord et champ d’application',
        content: [
          'Ces conditions constituent un accord entre vous et Orvanta (ci-après « nous ») au sujet du site web, de l’application de bureau et de l’application mobile de Parlevo ainsi que des services associés. En vous inscrivant, en vous connectant ou en utilisant le service, vous acceptez ces conditions et la Politique de confidentialité.',
          'Si vous utilisez le service au nom d’une organisation, vous confirmez que vous êtes habilité à accepter ces conditions pour elle.',
        ],
      },
      {
        id: 'service',
        title: '2. Le service',
        content: [
          'Le service propose l’enregistrement et l’import d’audio, la transcription en direct ou différée, les comptes rendus et les réponses par IA, les empreintes vocales et la reconnaissance des intervenants, les profils de personnes et le vocabulaire, ainsi que des pages de conférences avec contenu public en direct et partage.',
          'Les fonctions encore en test peuvent être modifiées ou retirées.',
        ],
      },
      {
        id: 'account',
        title: '3. Votre compte',
        content: [
          {
            bullets: [
              'Fournissez des informations exactes et tenez-les à jour.',
              'Protégez vos identifiants et vos appareils. Ne cédez pas votre compte et ne le partagez pas.',
              'Ce qui est fait depuis votre compte est réputé fait par vous. Si vous constatez un usage abusif, signalez-le-nous immédiatement.',
              'Nous pouvons restreindre, suspendre ou fermer les comptes que nous avons des raisons de soupçonner de fraude, d’attaque, d’inscription en masse ou d’autres atteintes au service. Nous pouvons aussi engager la responsabilité des personnes impliquées, y compris en justice.',
            ],
          },
        ],
      },
      {
        id: 'recording',
        title: '4. Enregistrement et consentement',
        content: [
          'N’enregistrez, n’importez, ne traitez et ne publiez que des contenus dont vous avez le droit de disposer.',
          'Avant un enregistrement, une diffusion publique en direct, une reconnaissance d’empreintes vocales ou un partage, informez toutes les personnes concernées et demandez leur consentement. À défaut, vous en assumez les conséquences.',
          'N’enregistrez pas les conversations privées d’autrui et n’utilisez pas le service pour surveiller, harceler ou discriminer.',
        ],
      },
      {
        id: 'content',
        title: '5. Vos contenus',
        content: [
          'Vous conservez vos droits sur vos contenus. Pendant la durée du service, vous nous accordez une licence non exclusive, limitée aux fonctions que vous choisissez et à nos obligations légales, pour les stocker, les copier, les transcoder, les transcrire, les analyser, les afficher et les transmettre, et pour en tirer des résultats.',
          'Vous répondez des droits attachés à vos contenus et de l’étendue de leur publication. Les pages publiques et les liens de partage peuvent être consultés, sauvegardés et transmis par d’autres.',
          'Nous n’acquérons pas la propriété de vos contenus. Après la fin du service, nous les traitons conformément à la Politique de confidentialité, à vos suppressions et à la loi.',
        ],
      },
      {
        id: 'ai',
        title: '6. Résultats de l’IA',
        content: [
          'Les résultats de l’IA peuvent être incomplets, erronés ou inadaptés à votre usage. Les renvois à la source et la comparaison avec le texte d’origine aident à les vérifier, mais ne remplacent pas votre jugement.',
          'Un résultat de l’IA ne doit jamais être le seul fondement d’une décision médicale, juridique, financière, de recrutement, de sécurité ou d’une autre décision à haut risque. Vérifiez l’enregistrement et le texte avant de publier un résultat ou d’agir en conséquence.',
        ],
      },
      {
        id: 'conduct',
        title: '7. Comportements interdits',
        content: [
          'Lorsque vous utilisez le service, il vous est interdit :',
          {
            bullets: [
              'd’enfreindre la loi ou de nuire à l’intérêt public ;',
              'de porter atteinte aux droits d’autrui, notamment à la vie privée, aux données personnelles, à la réputation, au secret des affaires ou à la propriété intellectuelle ;',
              'de diffuser du code malveillant, d’attaquer ou de scanner le service, ou de tenter de contourner l’authentification, les droits d’accès ou les mesures de sécurité ;',
              'd’extraire des contenus en masse, de pratiquer l’ingénierie inverse, de louer ou de revendre le service, ou de l’appeler automatiquement à grande échelle sans autorisation ;',
              'de publier des contenus faux, nuisibles ou indésirables, d’usurper une identité ou de commettre une fraude.',
            ],
          },
        ],
      },
      {
        id: 'ip',
        title: '8. Propriété intellectuelle',
        content: [
          'À l’exception des contenus des utilisateurs, tout ce qui compose Parlevo, notamment les logiciels, l’interface, le design, les textes, les éléments graphiques, les marques, le code et les capacités des modèles, nous appartient ou appartient aux titulaires des droits. Sans autorisation écrite, vous ne pouvez ni le copier, ni en créer un site miroir, ni en retirer les mentions de propriété.',
        ],
      },
      {
        id: 'changes',
        title: '9. Interruption et fin du service',
        content: [
          'Le service peut être interrompu pour cause de maintenance, de panne, d’incident de sécurité, de force majeure ou de changement de la loi. Nous annonçons à l’avance les interruptions importantes et prévisibles.',
          'Si vous enfreignez ces conditions, nous pouvons, selon la gravité des faits, vous adresser un avertissement, retirer des contenus, restreindre des fonctions, ou suspendre ou résilier votre accès. Vous pouvez à tout moment cesser d’utiliser le service et supprimer des contenus depuis les fonctions du produit. Pour retirer des autorisations ou demander la suppression de votre compte, contactez-nous.',
        ],
      },
      {
        id: 'liability',
        title: '10. Responsabilité',
        content: [
          'Rien dans ces conditions ne vous prive des droits que la loi vous garantit. Sauvegardez vous-même vos contenus importants, et vérifiez les résultats de l’IA et ce que vous rendez public.',
          'Pour les défaillances dues aux services de tiers, aux lignes de communication, aux appareils des utilisateurs, aux manquements des utilisateurs, à la force majeure ou à d’autres causes échappant à notre contrôle raisonnable, notre responsabilité est limitée à notre faute et à ce que la loi met à notre charge.',
        ],
      },
      {
        id: 'law',
        title: '11. Droit applicable et litiges',
        content: [
          'Ces conditions sont régies par le droit de la Chine continentale. Tout litige fait d’abord l’objet d’une négociation. À défaut d’accord, il est porté devant le tribunal populaire compétent du domicile de l’exploitant d’Orvanta, sous réserve des règles impératives applicables aux litiges de consommation.',
        ],
      },
      {
        id: 'updates',
        title: '12. Modifications et contact',
        content: [
          'Nous annonçons de manière bien visible les modifications qui touchent vos droits et vous laissons le temps d’en prendre connaissance. Si vous continuez à utiliser le service après leur entrée en vigueur, vous les acceptez, sauf lorsque la loi exige un consentement distinct.',
          {
            beforeMail:
              'Pour toute question sur ces conditions, le traitement des contenus ou votre compte, écrivez-nous par e-mail à notre adresse de contact (',
            afterMail: ').',
          },
        ],
      },
    ],
  },
};
