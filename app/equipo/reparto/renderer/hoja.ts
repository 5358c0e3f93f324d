// «Tu equipo»: la hoja con esta compu, la gente del despacho, lo que pueden hacer y el reparto de la auditoría.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { acomodar } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import {
  abrirSuParte,
  bloqueCuenta,
  type Parte,
  parteDe,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { guia } from '../../../compu/guia/renderer/estado.ts';
import { leerAlHaberRed } from '../../../despacho/cuenta/renderer/hoja.ts';
import { bloqueCapacidad } from '../../../fila/capacidad/renderer/parte.ts';
import type { TeamBoard } from '../comun/registros.ts';
import { estaCompu } from './esta_compu.ts';
import { quienHaceQue } from './personas.ts';
import { EL_REPARTO, elReparto, sinReparto } from './reparto.ts';

export const EN_EQUIPO = 'Para trabajar en equipo';
const SIN_EQUIPO = 'Tu equipo';
const EN_ONEDRIVE =
  'Para repartirla entre varias compus, su carpeta del equipo tiene que estar en OneDrive: ahí todos ven lo que se termina. Mientras, sigue en esta compu.';
/** Lo más que se ve vacía: lo de esta compu no espera a una nube lenta. */
const TARDA = 2000;
const NO_SE_PUDO = { trabajo: null, noche: false, error: 'Cierra Varemo y vuélvelo a abrir.' };

function sinEquipo({ sinNube, nota, error }: TeamBoard): Parte {
  const dice = nota || error || 'No se pudo leer el tablero.';
  const parte = parteHoja(SIN_EQUIPO, 'equipo', nodo('p', '', dice));
  resumenDeParte(parte, [
    sinNube ? { texto: 'Trabaja sola' } : { texto: 'No se pudo leer', tono: 'espera' },
  ]);
  return parte;
}

/** Por qué esta auditoría no se reparte; null si ya trabaja en equipo, o si nadie más puede. */
function paraTrabajarEnEquipo({ estado }: TeamBoard): Parte | null {
  if (!estado || estado.activo || !estado.razon || estado.razon === 'sin_nube') return null;
  const porque = conPunto(`Esta auditoría trabaja en una sola compu: ${estado.texto}`);
  const parte = parteHoja(
    EN_EQUIPO,
    'compus',
    nodo('p', 'aviso-hoja', porque),
    estado.razon !== 'prueba' && nodo('p', 'nota', EN_ONEDRIVE),
  );
  resumenDeParte(parte, [{ texto: 'En una sola compu', tono: 'espera' }]);
  return parte;
}

/** Alguien más aprobó otro reparto: se enseña ése, con quién y hace cuánto. */
const verElOtro = (aviso: string) => abrirEquipoEn(EL_REPARTO, aviso);

interface DeAqui {
  compu: Parte;
  capacidad: Parte;
}

/** Lo que se enseñó mientras contestaba la nube: al llegar lo demás, sigue como lo dejó la persona. */
let mientras: DeAqui | null = null;

export function pintarEquipo(tablero: TeamBoard, aviso = ''): void {
  const { repartoError, reparto, sinNube, error } = tablero;
  const solo = Boolean(sinNube || error);
  // Con el legajo cerrado ya no hay a quién darle nada.
  const seReparte = !solo && !yaCerrada();
  const deAqui = mientras ?? { compu: estaCompu(tablero), capacidad: bloqueCapacidad() };
  const falta = solo && sinEquipo(tablero);
  if (falta && error) leerAlHaberRed(falta, () => leerOtraVez(falta, deAqui));
  const partes = [
    !guia.actual?.soloRevisa && deAqui.compu,
    seReparte && paraTrabajarEnEquipo(tablero),
    !solo && quienHaceQue(tablero),
    deAqui.capacidad,
    falta,
    seReparte && reparto && elReparto(tablero, aviso, verElOtro),
    seReparte && repartoError && sinReparto(repartoError),
  ];
  mientras = null;
  acomodar(
    $('#equipo-cuerpo')!,
    partes.flatMap(parte => parte || []),
  );
}

let hoja: Hoja;
let ultima = 0;

const revisando = (que: string) => bloqueCuenta('Tu equipo', nodo('p', 'nota', que));

async function ponerLoDeAqui(sigue: () => boolean): Promise<void> {
  const suyo = await varemo.tableroEquipo({ trabajo: null, soloEsta: true }).catch(() => null);
  if (!suyo || !sigue()) return;
  mientras = { compu: estaCompu(suyo), capacidad: bloqueCapacidad() };
  acomodar($('#equipo-cuerpo')!, [
    ...(guia.actual?.soloRevisa ? [] : [mientras.compu]),
    revisando('Tu despacho tarda en contestar. Lo de las demás compus sale aquí al llegar.'),
    mientras.capacidad,
  ]);
}

const leerTablero = (): Promise<TeamBoard> =>
  varemo.tableroEquipo({ trabajo: laQueSeVe() || null }).catch(() => NO_SE_PUDO);

/** Ya hay internet: lo de las demás compus entra a la hoja, y lo de ésta sigue como lo dejó la persona. */
async function leerOtraVez(falta: Parte, deAqui: DeAqui): Promise<void> {
  const tablero = await leerTablero();
  if (!falta.isConnected) return;
  if (tablero.error) return leerAlHaberRed(falta, () => leerOtraVez(falta, deAqui));
  mientras = deAqui;
  pintarEquipo(tablero);
}

export async function abrirEquipo(aviso = ''): Promise<void> {
  const esta = ++ultima;
  let contesto = false;
  mientras = null;
  $('#equipo-cuerpo')!.replaceChildren(revisando('Revisando…'));
  hoja.abrir();
  const sigue = () => esta === ultima && !contesto;
  const tarda = setTimeout(() => sigue() && void ponerLoDeAqui(sigue), TARDA);
  const tablero = await leerTablero();
  contesto = true;
  clearTimeout(tarda);
  // La abrieron otra vez mientras se leía.
  if (esta === ultima) pintarEquipo(tablero, aviso);
}

export async function abrirEquipoEn(titulo: string, aviso = ''): Promise<void> {
  await abrirEquipo(aviso);
  // Si esa parte no sale, se abre la que dice por qué.
  const parte = [titulo, EN_EQUIPO, SIN_EQUIPO].map(una => parteDe('equipo', una)).find(Boolean);
  abrirSuParte(parte);
}

export function iniciarTuEquipo(): void {
  hoja = hojaDe('equipo');
  const suyo = $('#equipo-boton')!;
  suyo.addEventListener('click', () => void abrirEquipo());
  ponerOculto(suyo, false);
}
