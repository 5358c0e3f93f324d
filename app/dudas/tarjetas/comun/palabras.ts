// Lo que dice una tarjeta: su título, sus porqués, sus botones y cómo quedó.

import { textoParaCopiar } from '../../../asistente/chat/comun/copiar.ts';
import {
  porContestar,
  type RespuestaDada,
  type Tarjeta,
} from '../../../asistente/sesiones/comun/tarjeta.ts';
import { falta, POR_QUE } from '../../../cimientos/preguntas/comun/porque.ts';
import { type LibrosQueFaltan, porVerificar } from '../../../cimientos/texto/comun/citas.ts';
import { ver } from '../../../cimientos/texto/comun/comillas.ts';
import { diasEntre, fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { NADIE_LO_AUTORIZA, quienDecide } from '../../correcciones/comun/quien.ts';

/** Las letras que se guardan de por qué se quita algo de la ficha. */
export const CABE_LA_RAZON = 600;

const SECCIONES = [
  'identidad',
  'cómo llega la información',
  'plantillas',
  'cuentas que usan los papeles',
  'trampas de la empresa',
  'lo que falta preguntar',
  'lo permanente de cada papel',
];

const esDeFicha = ({ tipo, ficha }: Tarjeta) =>
  ficha !== null && ['ficha', 'agregada'].includes(tipo);
const deQue = ({ aviso }: Tarjeta) => (aviso?.tipo === 'norma' ? 'norma' : 'evidencia');

export function seccionFicha(seccion: number | string | null | undefined): string {
  const nombre = SECCIONES[Number(seccion) - 1];
  return seccion ? `Sección ${seccion}${nombre ? `, ${nombre}` : ''}` : '';
}

export function dondeFicha({ ficha }: Pick<Tarjeta, 'ficha'>): string {
  const { seccion, papel, que } = ficha ?? {};
  return [seccionFicha(seccion), papel, que && `renglón “${que}”`].filter(Boolean).join(' · ');
}

/** En el panel ya se sabe que es para la ficha: se lee primero qué diría. */
export interface Donde {
  enPanel?: boolean;
}

/** Lo que se dice de ella antes de nada, en el panel. */
export function rotuloEnPanel({ tipo, corregida, duda, ficha }: Tarjeta): string {
  if (tipo === 'agregada') {
    if (corregida) return 'Lo corregí como pediste · sin confirmar';
    return `Agregado solo · ${duda ? 'el asistente revisor duda' : 'sin confirmar'}`;
  }
  if (!duda) return '';
  return ficha?.operacion === 'cambiar'
    ? 'Un cambio · el asistente revisor duda'
    : 'El asistente revisor duda';
}

export function tituloDe(tarjeta: Tarjeta, { enPanel = false }: Donde = {}): string {
  if (enPanel && esDeFicha(tarjeta)) return dondeFicha(tarjeta);
  const { tipo, corregida, duda, aviso, titulo, pidio } = tarjeta;
  if (tipo === 'agregada') return corregida ? 'Lo corregí como pediste' : 'Agregué esto a la ficha';
  if (esDeFicha(tarjeta)) return duda ? 'El asistente revisor duda' : 'Para la ficha';
  if (aviso) return `${pidio ? 'Una' : 'Tu'} corrección choca con la ${deQue(tarjeta)}`;
  return titulo ?? 'Pregunta';
}

export function textoDe(tarjeta: Tarjeta, { enPanel = false }: Donde = {}): string {
  if (enPanel && esDeFicha(tarjeta)) return tarjeta.ficha!.texto;
  if (tarjeta.aviso) return `¿Te quedas con lo que dice la ${deQue(tarjeta)}?`;
  if (tarjeta.pregunta) return tarjeta.pregunta;
  if (!esDeFicha(tarjeta)) return '';
  return tarjeta.tipo === 'agregada' ? '¿Está bien así?' : '¿Lo agrego a la ficha de la empresa?';
}

/** Lo que dice ya cerrada, sin sus detalles: lo que se anotó, lo que era para la ficha o lo que se pidió, o varias dirían lo mismo. */
export function deQueEra(tarjeta: Tarjeta): string {
  const { anota, ficha, que, recomendacion } = tarjeta;
  const era = anota ? recomendacion : esDeFicha(tarjeta) ? ficha?.texto : que;
  return era || textoDe(tarjeta);
}

const SE_NOTA = 20 * 3_600_000;

/** Una pregunta de hace días puede ya no estar en pie. */
export function desdeCuando({ t, tipo }: Tarjeta, ahora = new Date()): string {
  const fecha = new Date(t ?? '');
  if (Number.isNaN(fecha.getTime()) || ahora.getTime() - fecha.getTime() < SE_NOTA) return '';
  const dias = diasEntre(fecha, ahora);
  if (dias < 1) return '';
  const hizo = tipo === 'agregada' ? 'Lo agregué' : 'Te lo pregunté';
  return `${hizo} ${dias === 1 ? 'ayer' : `hace ${dias} días`}: revisa si sigue en pie.`;
}

type Detalle = readonly [etiqueta: string, texto: string | null | undefined];

function deLaFicha(tarjeta: Tarjeta, enPanel: boolean): Detalle[] {
  const { ficha, corregida, duda, evidencia, rechazadaAntes } = tarjeta;
  const cambia = ficha?.operacion === 'cambiar';
  const porque = rechazadaAntes?.porque ? `: “${rechazadaAntes.porque}”` : '';
  return [
    ['Dónde', enPanel ? null : dondeFicha(tarjeta)],
    [enPanel ? 'Cambia lo que hoy dice' : 'Hoy dice', cambia ? ficha.antes : null],
    [cambia ? 'Diría' : 'Qué dice', enPanel ? null : ficha?.texto],
    ['Antes decía', corregida?.antes],
    ['Duda del asistente revisor', duda],
    ['Prueba', evidencia],
    [
      'Antes',
      rechazadaAntes &&
        `Se rechazó el ${fechaCorta(rechazadaAntes.t)}${porque}. Ésta trae otra prueba.`,
    ],
  ];
}

const YA_SE_CERRO =
  'El legajo ya se cerró: para cambiarlo, pídele antes un cambio al asistente. Mientras, no se aplica.';

/** Qué pasa si se insiste sin él; lo que saca un papel, también con él. */
function sinFundamento({ decide, saca }: Pick<Tarjeta, 'decide' | 'saca'>): string {
  if (decide === 'nadie')
    return saca
      ? 'Un papel no sale del alcance sin un socio que lo decida.'
      : `Sin él ${NADIE_LO_AUTORIZA}.`;
  return `${saca ? 'Con él o sin él,' : 'Sin él no se aplica:'} lo decide ${quienDecide(decide)}, desde su cuenta.`;
}

const delAviso = ({ que, aviso, cerrado, importa, decide, pidio, saca }: Tarjeta): Detalle[] => [
  [pidio ? `Lo que pidió ${pidio}` : 'Lo que pediste', que],
  ['Por qué choca', aviso?.texto],
  ['Dónde se ve', aviso?.fuente],
  ['Norma', aviso?.cita],
  ['Pesa', importa.join(' y ')],
  [
    'Para que entre',
    cerrado
      ? YA_SE_CERRO
      : `Platícalo con un fundamento que se pueda revisar: un documento o la norma con su párrafo. ${sinFundamento({ decide, saca })}`,
  ],
];

/** Lo primero es lo que recomienda, y luego por qué. */
export function detallesDe(
  tarjeta: Tarjeta,
  { enPanel = false }: Donde = {},
): [etiqueta: string, texto: string][] {
  const { recomendacion, evidencia, fundamento } = tarjeta;
  const todos: Detalle[] = esDeFicha(tarjeta)
    ? deLaFicha(tarjeta, enPanel)
    : tarjeta.aviso
      ? delAviso(tarjeta)
      : [
          [tarjeta.anota ? 'Se anota' : 'Recomiendo', recomendacion],
          ['Por qué', evidencia],
          ['Fundamento', fundamento],
        ];
  return todos.flatMap(([etiqueta, texto]) => (texto ? [[etiqueta, texto]] : []));
}

export interface BotonDeTarjeta {
  eleccion: string;
  rotulo: string;
  /** El que recomienda el asistente. */
  principal?: boolean;
  /** Pide escribir algo antes: qué, y qué pasa con ello. */
  caja?: { letrero: string; explica?: string };
  /** Va contra lo recomendado: sin su porqué no se manda. */
  conRazon?: boolean;
}

/** No contesta: abre la plática sobre esa tarjeta. */
export const PLATICAR = 'platicar';

function siONo({ recomendacion }: Tarjeta): BotonDeTarjeta[] {
  const no = /^\s*no(?![\p{L}\p{N}])/iu.test(recomendacion ?? '');
  const botones = [
    { eleccion: 'si', rotulo: 'Sí' },
    { eleccion: 'no', rotulo: 'No' },
  ];
  // Sin recomendación ninguna respuesta va contra ella.
  if (!recomendacion) return botones;
  return botones.map(boton =>
    (boton.eleccion === 'no') === no
      ? { ...boton, principal: true }
      : {
          ...boton,
          caja: { letrero: POR_QUE, explica: `Contestas “${boton.rotulo}”.` },
          conRazon: true,
        },
  );
}

export function botonesDe(tarjeta: Tarjeta): BotonDeTarjeta[] {
  const { tipo, duda } = tarjeta;
  if (tipo === 'si_no') return siONo(tarjeta);
  if (tipo === 'ficha')
    return [
      { eleccion: 'si', rotulo: 'Sí', principal: !duda },
      {
        eleccion: 'no',
        rotulo: 'No',
        caja: { letrero: duda ? '¿Por qué no? (si quieres decirlo)' : POR_QUE },
        conRazon: !duda,
      },
    ];
  if (tipo === 'agregada')
    return [
      { eleccion: 'bien', rotulo: 'Está bien', principal: true },
      {
        eleccion: 'corregir',
        rotulo: 'Corregir',
        caja: { letrero: 'Qué quito o qué cambio: todo o sólo una parte…' },
      },
    ];
  const asi = { eleccion: 'asi', rotulo: 'Así', principal: true };
  // Nada de lo que se platica cambia la corrección hasta que la persona lo confirme.
  if (tipo === 'aviso')
    return tarjeta.cerrado ? [asi] : [asi, { eleccion: PLATICAR, rotulo: 'Platicarlo' }];
  return [
    // Sin nada recomendado, «Así» no dice a qué.
    ...(tarjeta.recomendacion ? [asi] : []),
    {
      eleccion: 'otra',
      rotulo: tarjeta.recomendacion ? 'Platicarlo' : 'Contestar',
      caja: tarjeta.recomendacion
        ? {
            letrero:
              'Lo que prefieres, o tu duda: el asistente lo revisa contra la evidencia y la norma antes de seguir…',
          }
        : { letrero: 'Tu respuesta…' },
    },
  ];
}

/** Lo que falta para mandar lo escrito, o null. */
export function loQueFalta({ conRazon, eleccion }: BotonDeTarjeta, texto: string): string | null {
  if (conRazon) return falta(texto);
  if (texto.trim()) return null;
  if (eleccion === 'corregir') return 'Escribe qué quito o qué cambio.';
  return eleccion === 'otra' ? 'Escribe tu respuesta.' : null;
}

function delAvisoContestado(
  tarjeta: Tarjeta,
  { eleccion, texto, visible }: RespuestaDada,
  tuya: boolean,
): string {
  const seQuedo = `${tuya ? 'Te quedaste' : 'Se quedó'} con lo que dice la ${deQue(tarjeta)}: no se aplica`;
  const dicho: Record<string, string> = {
    asi: seQuedo,
    retiro: seQuedo,
    insiste: `${tuya ? 'Insististe' : 'Insistió'} sin fundamento: espera al socio`,
    autoriza: 'Lo autorizó el socio, desde su cuenta',
    no_autoriza: 'El socio no lo autorizó',
    cambio: `La ${tuya ? 'cambiaste' : 'cambió'}: “${texto ?? ''}”`,
    sostengo: `La ${tuya ? 'sostuviste' : 'sostuvo'}: “${texto ?? ''}”`,
  };
  return dicho[eleccion] ?? visible;
}

/** Cómo quedó, sin quién ni cuándo. `tuya`: la contestó quien lo lee. */
export function decision(tarjeta: Tarjeta, tuya: boolean): string {
  const { estado, tipo, respuesta, retirada } = tarjeta;
  if (estado === 'quitada') return tuya ? 'Lo quitaste de la ficha' : 'Se quitó de la ficha';
  if (!respuesta) return `Ya no hace falta${retirada?.razon ? `: ${retirada.razon}` : ''}`;
  const { eleccion, visible } = respuesta;
  const texto = respuesta.texto ?? '';
  if (tipo === 'aviso') return delAvisoContestado(tarjeta, respuesta, tuya);
  const ademas = texto && `: “${texto}”`;
  // Lo que se iba a anotar sigue a la vista.
  const noQuedo = tarjeta.anota ? 'No quedó anotado. ' : '';
  const dicho: Record<string, string> = {
    asi: tarjeta.anota ? 'Así: quedó anotado' : 'Así, como lo recomendó',
    otra: `${noQuedo}${tuya ? 'Contestaste' : 'Contestó'}: “${texto}”`,
    si: tipo === 'ficha' ? 'Sí: ya está en la ficha' : `Sí${ademas}`,
    no: `No${ademas}`,
    bien: 'Está bien: quedó confirmado en la ficha',
    corregir: `${tuya ? 'Pediste' : 'Pidió'} corregirlo: “${texto}”`,
  };
  return dicho[eleccion] ?? visible;
}

/** La tarjeta en cuanto se contesta, antes de que la lista lo diga. */
export function yaContestada(
  tarjeta: Tarjeta,
  respuesta: Omit<RespuestaDada, 't' | 'vez'>,
): Tarjeta {
  const queda: Record<string, string> = { bien: 'confirmada', corregir: 'por_corregir' };
  return {
    ...tarjeta,
    estado: queda[respuesta.eleccion] ?? 'contestada',
    respuesta: { ...respuesta, t: new Date().toISOString(), vez: null },
  };
}

/** Lo que se copia de ella, renglón por renglón; lo del asistente, `comoSeVe`. */
export function renglonesDe(
  tarjeta: Tarjeta,
  faltan: Partial<LibrosQueFaltan>,
  comoSeVe: (markdown: string) => string,
): { texto: string; negrita: boolean }[][] {
  const leido = (texto: string) => textoParaCopiar(porVerificar(comoSeVe(texto), faltan).texto);
  const fuerte = (texto: string) => ({ texto, negrita: true });
  const { fuente, respuesta, id } = tarjeta;
  const detalles = [...detallesDe(tarjeta), ...(fuente ? [['Fuente', fuente] as const] : [])];
  const quien = respuesta ? ` (${respuesta.quien}, ${fechaCorta(respuesta.t)})` : '';
  return [
    [fuerte(ver(tituloDe(tarjeta))), { texto: ` (${id})`, negrita: false }],
    [fuerte(leido(textoDe(tarjeta)))],
    ...detalles.map(([etiqueta, texto]) => [
      fuerte(`${etiqueta}:`),
      { texto: ` ${etiqueta === 'Fuente' ? texto : leido(texto)}`, negrita: false },
    ]),
    ...(porContestar(tarjeta)
      ? []
      : [
          [fuerte('Respuesta:'), { texto: ` ${decision(tarjeta, false)}${quien}`, negrita: false }],
        ]),
  ];
}

/** Lo que se lee en el chat, igual que lo dice el plugin. */
export const pideQuitar = (texto: string): string =>
  `Pide quitarlo de la ficha: “${texto.replace(/\.$/, '')}”.`;
