// Qué se dice de las ligas, en el panel y al dar de alta: lo que va a salir peor se dice antes, con su salida.
import type { AvisoDeLigas } from '../../../cimientos/nucleo/comun/alta.ts';
import type { BotonDeLigas, LinksNotice } from './panel.ts';
import type { EstadoMicrosoft } from './registros.ts';
import { PASOS, pasosParaCopiar } from './textos.ts';

/**
 * What is told for one reason the links are missing: the consequence, how to get out of it, and
 * the button as a pair of action and label.
 */
interface Causa {
  /** De quién son los papeles que salen sin ellas. */
  titulo: string;
  texto: string;
  nota: string;
  boton: readonly [BotonDeLigas, string];
}

/**
 * Closes the sentence of each cause, so those texts must end in a subject that agrees with
 * «saldrán».
 */
const SIN_LIGAS = 'saldrán sólo en texto, sin liga a sus fuentes.';
const LOS_PAPELES = 'Los papeles saldrán sin ligas';
const TUS_PAPELES = 'Tus papeles saldrán sin ligas';
const ABRE = 'Cada liga abre, en el navegador, la copia que guarda el legajo de Varemo';
const UNA_VEZ = 'Es una sola vez, con un código en la página de Microsoft.';

/**
 * The keys are the values that motivo can take, and they also serve as the key remembered when a
 * notice is closed, so renaming one makes a closed notice appear again. The const keeps the
 * literal text of each button while satisfies checks the shape.
 */
const CAUSAS = {
  sin_carpeta: {
    titulo: LOS_PAPELES,
    texto: `Esta auditoría no tiene carpeta del equipo: ahí vive el legajo, y sin ella sus papeles ${SIN_LIGAS}`,
    nota: `${ABRE}. Elígela en OneDrive.`,
    boton: ['reelegir', 'Elegirla'],
  },
  fuera_de_onedrive: {
    titulo: LOS_PAPELES,
    texto: `La carpeta del equipo no está en OneDrive: sin eso, los papeles de esta auditoría ${SIN_LIGAS}`,
    nota: `${ABRE} en esa carpeta. Muévela a OneDrive y vuelve a elegirla.`,
    boton: ['reelegir', 'Volver a elegirla'],
  },
  sin_aplicacion: {
    titulo: LOS_PAPELES,
    texto: `Falta la aplicación de Microsoft del despacho: sin ella, los papeles de esta auditoría ${SIN_LIGAS}`,
    nota: 'La registra una sola vez quien administra el Microsoft 365 del despacho. Los pasos, listos para copiar, están en “Tu cuenta”.',
    boton: ['pasos', 'Ver los pasos'],
  },
  sin_permiso: {
    titulo: TUS_PAPELES,
    texto: `Falta conectar el OneDrive del despacho en esta compu: sin eso, los papeles que se terminen aquí ${SIN_LIGAS}`,
    nota: UNA_VEZ,
    boton: ['cuenta', 'Conectar OneDrive'],
  },
  no_en_su_onedrive: {
    titulo: TUS_PAPELES,
    texto: `La carpeta del equipo no aparece en el OneDrive de la cuenta que conectaste: quizá viva en otra organización de Microsoft o en SharePoint. Sin eso, los papeles que se terminen aquí ${SIN_LIGAS}`,
    nota: 'Quien hace papeles necesita una cuenta de la organización donde vive la carpeta. Quien sólo revisa, no. Si está en SharePoint, para tener ligas hay que pasarla a OneDrive y volver a elegirla.',
    boton: ['compartir', 'Ver los pasos'],
  },
} as const satisfies Record<string, Causa>;

const ENTENDIDO = { id: 'entendido', texto: 'Entendido' } as const;

/**
 * The notice for when everything is ready. It has its own key, 'listo', so closing it is
 * remembered apart from the causes.
 */
const COMPARTELA: LinksNotice = {
  clave: 'listo',
  titulo: 'Comparte la carpeta con el socio',
  texto:
    'Para que sus ligas le abran, comparte con él la carpeta del equipo: “Personas específicas”, “Puede ver”.',
  nota: 'Cada liga abre en el navegador del socio la copia que guarda el legajo de Varemo; sin la carpeta compartida, OneDrive le dice “Necesita acceso”. Lo que está en “Por aprobar” todavía no lo aprueba nadie.',
  pastillas: [],
  botones: [ENTENDIDO],
};

/** `motivo` es la causa, o null si todo está listo; `visto`, la clave del que la persona ya cerró. */
export function aviso(motivo: string | null, visto: string | null): LinksNotice | null {
  // Closing a notice silences that one and not the next. With 'sin_permiso' closed and the cause
  // solved, motivo is null, its key is 'listo', and the sharing notice still appears. Once 'listo'
  // is closed too, the result is null.
  if (visto === (motivo ?? COMPARTELA.clave)) return null;
  // Looks at own keys only, so a name inherited by every object, such as 'toString', does not pass
  // for a cause.
  if (!motivo || !Object.hasOwn(CAUSAS, motivo)) return COMPARTELA;
  const { titulo, texto, nota, boton } = CAUSAS[motivo as keyof typeof CAUSAS];
  const [id, dice] = boton;
  // The key is the cause itself, which is what comes back later as visto. The reassurance is added
  // here so that each cause does not have to repeat it.
  return {
    clave: motivo,
    titulo,
    nota,
    texto: `${texto} Nada se detiene.`,
    pastillas: [{ texto: 'Sólo en texto', tono: 'warn' }],
    botones: [ENTENDIDO, { id, texto: dice }],
  };
}

/** Lo que a los papeles les va a faltar con la carpeta de equipo que se escogió; null si nada. */
export function avisoDelAlta(
  enOneDrive: boolean,
  { aplicacion, conectado }: EstadoMicrosoft,
): AvisoDeLigas | null {
  // The three conditions must hold together for there to be nothing to warn about.
  if (enOneDrive && aplicacion && conectado) return null;
  // Names one cause, in the order they have to be solved: folder, application, connection. With
  // the folder in OneDrive but neither application nor connection, it says 'sin_aplicacion', since
  // there is nothing to connect to yet.
  const cual = !enOneDrive ? 'fuera_de_onedrive' : aplicacion ? 'sin_permiso' : 'sin_aplicacion';
  const texto = `${CAUSAS[cual].texto} Puedes seguir así.`;
  // Each cause returns a different way out: choosing the folder again, the steps for the
  // application, or the button to connect. Here just the label of the pair is used.
  if (cual === 'fuera_de_onedrive') return { texto, reelegir: CAUSAS[cual].boton[1] };
  return cual === 'sin_aplicacion'
    ? { texto, pasos: PASOS, pasosCopiar: pasosParaCopiar() }
    : { texto, nota: UNA_VEZ, conectar: 'Conectar ahora' };
}
