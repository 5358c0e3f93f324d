// «Las lecciones del año» y «La opinión del cliente», en el calendario. Salen al terminar la auditoría, y en la del año
// que sigue enseñan lo que dejó ésta.
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { deUnaEnUna } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  $,
  boton,
  con,
  negritas,
  nodo,
  type Quiza,
  talCual,
} from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  cortarParrafos,
  ponerCuenta,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { decirEn } from '../../../cimientos/piezas/renderer/un_momento.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import { copiarCarta, ponerCarta } from '../../../dudas/cliente/renderer/carta.ts';
import type { Lecciones, LessonsRecord, Opinion } from '../comun/puente.ts';
import { formaLecciones, formaRespuestas, leccionesAMedias, opinionAMedias } from './formas.ts';

type Cual = 'lecciones' | 'opinion';
const CUALES = ['lecciones', 'opinion'] as const;
/** Su cuenta cuando ya está, y cuando falta. */
const CUENTAS = {
  lecciones: ['Anotadas', 'Por anotar'],
  opinion: ['Contestó', 'Por pedir'],
} as const;

/** De cuál auditoría y año es lo que se leyó. */
let deCual = '';
let leido: LessonsRecord | null = null;
/** Cuándo habían cambiado al leerlas: también las cambia lo que se anota en otra compu. */
let deCuando: number | undefined;
/** De qué se hizo cada cuerpo: mientras sea lo mismo, lo que la persona escribe ahí no se toca. */
const hechos: Record<Cual, string> = { lecciones: '', opinion: '' };

export function lineaLeccion(etiqueta: string, dice: string): HTMLElement {
  const linea = con(nodo('p'), negritas(`${etiqueta}:`), ' ', talCual(dice));
  // Es lo que alguien escribió: una enumeración suya no se vuelve lista.
  linea.dataset.lista = '';
  return linea;
}

export const textoOpinion = ({ trato, tiempos, utilidad, comentario }: Opinion): string =>
  `el trato, ${trato} de 5; los tiempos, ${tiempos} de 5; la carta de observaciones, ${utilidad} de 5.${comentario ? ` “${comentario}”` : ''}`;

const lineas = ({ bien, mal, cambiar }: Lecciones) => [
  lineaLeccion('Salió bien', bien),
  lineaLeccion('No salió bien', mal),
  lineaLeccion('Se cambia', cambiar),
];

/** Un año se pudo saltar. */
const esElPasado = ({ anterior, ejercicio }: LessonsRecord) =>
  Number(anterior?.ejercicio) === Number(ejercicio) - 1;

const delAnterior = (que: string, registro: LessonsRecord, ...dice: HTMLElement[]) => {
  const cual = esElPasado(registro) ? 'el año pasado' : 'el último año';
  return con(
    nodo('div', 'fila-lista lecciones-anterior'),
    nodo('strong', '', `${que} ${cual} (${registro.anterior?.ejercicio})`),
    ...dice,
  );
};

/** El botón que abre la forma de lo que ya está anotado. */
function seCambia(dice: string, forma: HTMLFormElement, aMedias: boolean): HTMLElement {
  const suyo = deUnaEnUna()(dice, forma);
  // Alguien más lo anotó mientras la persona escribía lo suyo: sigue a la vista, bajo lo que ya quedó.
  if (aMedias) suyo.click();
  return suyo;
}

const donde = (cual: Cual) => ({ mensaje: $(`#${cual}-mensaje`)!, alAnotar: leerOtraVez });

function cuerpoLecciones(registro: LessonsRecord, toca: boolean) {
  const { anterior, ejercicio, lecciones } = registro;
  const antes =
    anterior?.lecciones && delAnterior('Lo que dejó', registro, ...lineas(anterior.lecciones));
  if (!toca && !lecciones) return [antes];
  const forma = formaLecciones(lecciones, donde('lecciones'));
  const cambiarlas = lecciones && seCambia('Cambiarlas', forma, leccionesAMedias());
  const deEste = lecciones
    ? lineas(lecciones)
    : [
        nodo(
          'p',
          'nota',
          'Al terminar: qué salió bien, qué no y qué se cambia. Se leen al arrancar el año que sigue.',
        ),
      ];
  return [antes, nodo('strong', '', `Las de ${ejercicio}`), ...deEste, cambiarlas, forma];
}

function elMensaje({ mensaje, opinion }: LessonsRecord): HTMLElement[] {
  const carta = nodo('div', 'carta cliente-carta tal-cual');
  ponerCarta(carta, mensaje, 'carta-opinion');
  const como = nodo('p', 'mensaje-campo');
  como.role = 'status';
  const copiar = boton(opinion ? 'boton-vidrio' : 'boton-acento', 'Copiar', async () => {
    const en = enEsta();
    const si = await copiarCarta(mensaje);
    decirEn(como, si ? 'Copiado.' : 'No se pudo copiar.', { falla: !si });
    // Si no se anota, nada más no se les avisa a los demás.
    if (si && !opinion) await varemo.anotarLecciones({ ...en, que: 'copiada' }).catch(() => null);
  });
  const yaSeCopio = nodo('p', 'nota');
  yaSeCopio.id = 'opinion-copiada';
  return [carta, yaSeCopio, con(nodo('div', 'bloque-botones'), como, copiar)];
}

function cuerpoOpinion(registro: LessonsRecord, toca: boolean): Quiza<HTMLElement>[] {
  const { anterior, opinion } = registro;
  const antes =
    anterior?.opinion &&
    delAnterior(
      'Lo que contestó',
      registro,
      lineaLeccion('Contestó', textoOpinion(anterior.opinion)),
    );
  const contesto = opinion && lineaLeccion('Lo que contestó', textoOpinion(opinion));
  if (!toca) return [antes, contesto];
  const forma = formaRespuestas(registro, donde('opinion'));
  const que = 'Tres preguntas al terminar. Varemo no le manda nada: cópialo y mándalo tú.';
  return [
    antes,
    // A quien lo abra después no se le pide que se las mande otra vez.
    !opinion && nodo('p', 'nota', que),
    ...elMensaje(registro),
    contesto,
    // Nadie más lo puede corregir, y así se lee el año que sigue.
    opinion && seCambia('Corregirlo', forma, opinionAMedias()),
    forma,
  ];
}

const CUERPOS = { lecciones: cuerpoLecciones, opinion: cuerpoOpinion };

function pintarUna(cual: Cual, toca: boolean): void {
  const deEste = leido?.[cual];
  const hay = leido && (toca || deEste || leido.anterior?.[cual]);
  ponerOculto($(`#${cual}`)!, !hay);
  if (!leido || !hay) return;
  const [ya, falta] = CUENTAS[cual];
  const copiada = cual === 'opinion' && !deEste ? leido.copiada : null;
  if (deEste) ponerCuenta($(`#cuenta-${cual}`), ya, 'ok');
  else if (toca) ponerCuenta($(`#cuenta-${cual}`), copiada ? 'Pedida' : falta, 'warn');
  else ponerCuenta($(`#cuenta-${cual}`), esElPasado(leido) ? 'Del año pasado' : 'De antes', '');

  const hecho = JSON.stringify([deCual, toca, deEste, leido.anterior?.[cual]]);
  if (hechos[cual] !== hecho) {
    hechos[cual] = hecho;
    const cuerpo = $(`#${cual}-cuerpo`)!;
    cuerpo.replaceChildren();
    cortarParrafos(con(cuerpo, ...CUERPOS[cual](leido, toca)));
  }
  if (cual === 'opinion') decirQuienLaPidio(copiada);
}

/** Para que nadie se las mande otra vez. */
function decirQuienLaPidio(copiada: LessonsRecord['copiada']): void {
  const renglon = $('#opinion-copiada');
  if (!renglon) return;
  const { quien, fecha } = copiada ?? {};
  ponerOculto(renglon, !copiada);
  const dicho = `Ya las copió ${quien} el ${diaEnLetra(fecha)}, para mandarlas: falta anotar lo que contestó el cliente.`;
  ponerTexto(renglon, copiada ? dicho : '');
}

async function leer({ trabajo }: VisorRecord): Promise<void> {
  const suya = deCual;
  const dicho = await varemo.lecciones({ trabajo }).catch(() => null);
  if (suya !== deCual || !dicho) return;
  leido = dicho;
  if (visor) pintarLecciones(visor);
}

/** Lo que se leyó sigue a la vista hasta que llega lo nuevo. */
function leerOtraVez(): void {
  if (visor && !soloVer) void leer(visor);
}

export function pintarLecciones(registro: VisorRecord): void {
  const { fechas, trabajo, ejercicio } = registro;
  if (!fechas || soloVer) {
    for (const cual of CUALES) ponerOculto($(`#${cual}`)!, true);
    return;
  }
  const esta = JSON.stringify([trabajo, ejercicio]);
  if (esta !== deCual) {
    deCual = esta;
    leido = null;
    for (const cual of CUALES) decirEn($(`#${cual}-mensaje`)!, '');
  }
  // Si no se pudo leer, se intenta otra vez en cuanto cambie algo del calendario.
  if (!leido || deCuando !== registro.lecciones) {
    deCuando = registro.lecciones;
    void leer(registro);
  }
  const { cerrado, puedeCerrar } = fechas.legajo;
  for (const cual of CUALES) pintarUna(cual, Boolean(cerrado) || puedeCerrar);
}

export const pintores: readonly Pintor[] = [
  { de: ['fechas', 'lecciones'], pintar: pintarLecciones },
];

export function iniciarLecciones(): void {
  for (const cual of CUALES) {
    const [cuerpo, mensaje] = [nodo('div'), nodo('p', 'mensaje-campo')];
    [cuerpo.id, mensaje.id, mensaje.role] = [`${cual}-cuerpo`, `${cual}-mensaje`, 'status'];
    con($(`#cuerpo-${cual}`)!, cuerpo, mensaje);
    ponerOculto($(`#${cual}`)!, true);
  }
}
