// Un legajo ya cerrado: su aviso, pedirle un cambio y llevárselo en PDF.

import { platicarSobre } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { enEsta, laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { alDejarDeVer, verYa, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import {
  cabezaDeCerrado,
  legajoEnPdf,
  losAbiertos,
  parrafosDeCerrado,
  type VerLegajo,
} from '../comun/legajo.ts';
import { vecinosDelCalendario } from './vecinos.ts';

const AVISO = 'aviso-legajo';
const PEDIRLO =
  'la persona quiere pedir un cambio al legajo cerrado: pregúntale qué cambiar y por qué, y ábrelo con su razón, quién y cuándo';

let texto: HTMLElement | undefined;
/** Lo que dice: pintarlo igual quitaría lo que la persona tiene seleccionado. */
let escrito = '';
let pedir: HTMLElement | undefined;
let seguir: HTMLElement | undefined;
/** El año que va después, si ya se puede empezar. */
let sigue: string | null = null;
let deCual = { titulo: '', contexto: '' };

function armar(): void {
  texto = nodo('div');
  texto.id = 'aviso-legajo-texto';
  pedir = boton('boton-vidrio', 'Pedir un cambio', () => {
    platicarSobre({ donde: 'Auditoría', ...deCual });
  });
  pedir.id = 'legajo-cambio';
  seguir = boton(
    'boton-vidrio',
    '',
    () => visor && sigue && vecinosDelCalendario.seguirConSuAno?.(visor.trabajo, sigue),
  );
  seguir.id = 'legajo-siguiente';
  armarAviso(AVISO, 'sellado', '', texto, con(nodo('div', 'aviso-botones'), pedir, seguir));
}

/** Las que se arman: tardan minutos, y quien se va a otra y regresa lo sigue viendo. */
const seArman = new Set<string | undefined>();

function decir(frase: string, falla = false): void {
  const mensaje = $('#legajo-pdf-mensaje')!;
  ponerTexto(mensaje, frase);
  mensaje.classList.toggle('es-error', falla);
}

function pintarSiSeArma(): void {
  const suyo = $<HTMLButtonElement>('#legajo-pdf')!;
  const seArma = seArman.has(visor?.trabajo);
  suyo.disabled = seArma;
  ponerTexto(suyo, seArma ? 'Armando el PDF…' : 'El legajo en PDF');
  if (seArma) decir('Se arma con cada papel del legajo: puede tardar unos minutos.');
}

async function llevarEnPdf(): Promise<void> {
  const en = { ...enEsta(), ejercicio: String(visor?.ejercicio ?? '') };
  const siYaSeFue = paraDecirDespues();
  seArman.add(en.trabajo);
  pintarSiSeArma();
  const hecho = await varemo.legajoPdf(en).catch(() => ({ error: 'No se pudo armar el PDF.' }));
  seArman.delete(en.trabajo);
  // Lo que se dice es de la auditoría en que se pidió.
  if (visor?.trabajo !== en.trabajo) {
    if (!('cancelado' in hecho))
      siYaSeFue(`El legajo en PDF. ${'error' in hecho ? hecho.error : legajoEnPdf(hecho)}`);
    return;
  }
  pintarSiSeArma();
  if ('cancelado' in hecho) decir('');
  else if ('error' in hecho) decir(hecho.error, true);
  else decir(legajoEnPdf(hecho));
}

/** Vive en la carpeta del equipo: en otra compu, o si la movieron, se dice dónde quedó. */
async function escogerDondeQuedo(): Promise<void> {
  const trabajo = laQueSeVe();
  const siYaSeFue = paraDecirDespues();
  const como = await varemo
    .reelegirCarpeta('equipo', trabajo)
    .catch(() => ({ error: 'No se pudo cambiar la carpeta.' }));
  if ('error' in como) {
    if (visor?.trabajo === trabajo) decir(como.error, true);
    else siYaSeFue(`El legajo en PDF. ${como.error}`);
  } else if ('puede' in como && como.puede) {
    verYa(trabajo, 'perdidas', todas => {
      const faltan = todas.filter(una => una.rol !== 'equipo');
      return faltan.length > 0 ? faltan : null;
    });
  }
}

export function iniciarCerrado(): void {
  $('#legajo-donde button')!.addEventListener('click', () => void escogerDondeQuedo());
  $('#legajo-pdf')!.addEventListener('click', () => void llevarEnPdf());
  alDejarDeVer(() => decir(''));
}

/** También al llegar la lista de las auditorías, que dice si ese año ya está aquí. */
export function pintarSeguir(): void {
  if (!seguir) return;
  const suya = soloVer ? undefined : visor?.trabajo;
  sigue = (suya && vecinosDelCalendario.anoQueSigue?.(suya, String(visor?.ejercicio))) || null;
  ponerOculto(seguir, !sigue);
  if (sigue) ponerTexto(seguir, `Seguir con ${sigue}`);
}

export function pintarCerrado(legajo: VerLegajo | undefined): void {
  ponerOculto($(`#${AVISO}`)!, !legajo?.cerrado);
  ponerOculto($('#legajo-pdf-fila')!, !legajo?.cerrado || soloVer !== null);
  if (!legajo?.cerrado) return;
  pintarSiSeArma();
  const armarlo = $('#legajo-pdf')!;
  const seMovio = visor?.perdidas?.some(una => una.rol === 'equipo' && !una.callada) ?? false;
  // En cuanto llega lo que allá se selló, o se halla su carpeta, se arma aquí.
  if (armarlo.hidden && !legajo.enOtra && !seMovio) decir('');
  ponerOculto(armarlo, legajo.enOtra || seMovio);
  ponerOculto($('#legajo-donde')!, legajo.enOtra || !seMovio);
  if (seMovio)
    decir(
      'El legajo está en la carpeta de tu equipo, que ya no está donde la elegiste. Si ahora está en otro lugar, vuelve a elegirla.',
    );
  if (legajo.enOtra)
    decir(
      `Por ahora se arma en la compu donde se cerró${legajo.quien ? `: la de ${legajo.quien}` : ''}. Si ya no se usa, hay que quitarle el acceso, y se arma en ésta.`,
    );
  if (!texto) armar();
  const ejercicio = String(visor?.ejercicio ?? '');
  const cabeza = cabezaDeCerrado(legajo, ejercicio);
  deCual = { titulo: cabeza.titulo, contexto: losAbiertos(legajo).join('; ') || PEDIRLO };
  const parrafos = parrafosDeCerrado(legajo, ejercicio, soloVer !== null);
  if (parrafos.join() !== escrito)
    texto!.replaceChildren(...parrafos.map(uno => nodo('p', '', uno)));
  escrito = parrafos.join();
  ponerTexto(pedir!, legajo.cambio ? 'Platicarlo' : 'Pedir un cambio');
  pintarSeguir();
  cabezaAviso(AVISO, cabeza);
}
