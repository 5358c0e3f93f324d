// Una nota del asistente, en su hoja. Lo que cita se abre desde ahí: otra nota en la misma hoja, con cómo
// regresar; un documento, con su programa.

import { comoSeLee } from '../../../asistente/chat/comun/bloques.ts';
import { paraCopiar } from '../../../asistente/chat/comun/copiar.ts';
import { conTituloSinRaya } from '../../../asistente/chat/comun/titulos.ts';
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { formatear } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { subrayar } from '../../../cimientos/glosario/renderer/glosario.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { abriendo } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { alPortapapeles } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { pilaHojas } from '../../../cimientos/piezas/renderer/hojas/pila.ts';
import { iconoArchivo, svg } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $, boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { esMac } from '../../../cimientos/piezas/renderer/pagina.ts';
import { decirEn } from '../../../cimientos/piezas/renderer/un_momento.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Cita, Nota, TipoDeCita } from '../../../cimientos/rutas/comun/registros.ts';
import { citaVisible, enNota } from '../../../cimientos/texto/comun/citados.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { siLaLee } from '../../../fuentes/ligas/renderer/escritas.ts';
import { empiezaLaParte, parteQueSeBusca, textoDeLiga } from '../comun/citas.ts';

interface Abierta {
  readonly trabajo: Trabajo;
  readonly nota: Nota;
  readonly citas: ReadonlyMap<string, Cita>;
}

let hoja: Hoja | undefined;
let actual: Abierta | null = null;
/** Las que quedaron atrás al seguir lo que citan. */
let atras: Abierta[] = [];

const decir = (frase: string, falla = false) => decirEn($('#nota-mensaje')!, frase, { falla });
const navegador = () => (esMac() ? 'el Finder' : 'el Explorador');

const AYUDA: Readonly<Record<TipoDeCita, () => string>> = {
  nota: () => 'Leer esta nota aquí',
  archivo: () => 'Abrir con su programa',
  web: () => 'Abrir en el navegador',
  carpeta: () => `Abrir la carpeta en ${navegador()}`,
};
const HECHO: Readonly<Record<TipoDeCita, () => string>> = {
  nota: () => '',
  archivo: () => 'Lo abrí con su programa.',
  web: () => 'La abrí en el navegador.',
  carpeta: () => `La abrí en ${navegador()}.`,
};

async function seguir(cita: string, liga: HTMLElement): Promise<void> {
  const esta = actual;
  if (!esta) return;
  const { trabajo, nota } = esta;
  decir('');
  if (nota.deLeyes) {
    const abrio = await varemo.abrirLiga(cita).catch(() => false);
    if (actual !== esta) return;
    return decir(abrio ? HECHO.web() : 'No se pudo abrir la liga.', !abrio);
  }
  const dicho = await siLaLee(
    liga,
    leyo =>
      abriendo(varemo.abrirNota({ trabajo, ruta: cita, desde: nota.id, leyo }).catch(() => null)),
    () => actual === esta && decir(HECHO.web()),
  );
  // Ya lee otra cosa: lo que tardó no se la cambia.
  if (actual !== esta) return;
  if (dicho?.porConfirmar) return;
  if (dicho?.nota) {
    atras.push(esta);
    pintar(conTipos(trabajo, dicho.nota));
  } else if (!dicho || dicho.error) decir(dicho?.error ?? 'No se pudo abrir.', true);
  else decir(HECHO[dicho.abierto ?? 'archivo']());
}

/** Lo que se pica en lugar de una cita; null si no lleva a nada. */
function ligaDe(cita: string, texto: string, esCodigo: boolean): Node | null {
  const suya = actual?.citas.get(cita.trim());
  if (!suya) return null;
  const { tipo, sitio } = suya;
  // El texto de una liga lo puso alguien: a dónde lleva se lee en ella.
  const conTexto = tipo === 'web' && !esCodigo;
  const dice = conTexto
    ? textoDeLiga(texto, cita.trim(), sitio)
    : citaVisible(texto, esCodigo ? tipo : null);
  const liga = boton('liga cita-de-nota tal-cual', dice, () => void seguir(cita.trim(), liga));
  if (esCodigo && tipo !== 'web')
    liga.insertAdjacentHTML('afterbegin', tipo === 'carpeta' ? svg('carpeta') : iconoArchivo(cita));
  liga.title = conTexto ? `${AYUDA.web()}: ${cita.trim()}` : AYUDA[tipo]();
  return liga;
}

const conTipos = (trabajo: Trabajo, nota: Nota): Abierta => ({
  trabajo,
  nota,
  citas: new Map(nota.citas.map(una => [una.texto, una])),
});

/** A la parte de la que se habla, que queda marcada mientras se lee. */
function irA(apartado: string): void {
  const parte = parteQueSeBusca(apartado);
  if (!parte) return;
  const cuerpo = $('#nota-cuerpo')!;
  const suya = ['.titulo', 'li, p:not(.titulo), td, th']
    .flatMap(cuales => [...cuerpo.querySelectorAll<HTMLElement>(cuales)])
    .find(uno => empiezaLaParte(uno.textContent ?? '', parte));
  suya?.classList.add('parte-buscada');
  suya?.scrollIntoView({ block: 'start', behavior: 'instant' });
}

/** Corre también cuando la pila cambia: la hoja de abajo se pudo cerrar sola. */
export function ponerFlechaNota(): void {
  if ($('#nota')!.hidden) return;
  const anterior = atras.at(-1);
  const rotulo = anterior
    ? `Volver a “${anterior.nota.titulo}”`
    : (pilaHojas?.rotuloDeAbajo('nota') ?? null);
  const flecha = $('#nota-atras')!;
  ponerOculto(flecha, rotulo === null);
  flecha.ariaLabel = flecha.title = rotulo ?? 'Regresar';
}

function pintar(esta: Abierta): void {
  actual = esta;
  const { titulo, conTitulo, ubicacion, texto, apartado } = esta.nota;
  const enCarpetas = ubicacion.includes('›');
  ponerTexto($('#nota-donde')!, enCarpetas ? '' : conMayuscula(ubicacion));
  ponerTexto($('#nota-ubicacion')!, enCarpetas ? ubicacion : '');
  ponerOculto($('#nota-lugar')!, !enCarpetas);
  $<HTMLDetailsElement>('#nota-lugar')!.open = false;
  ponerTexto($('#nota-titulo')!, titulo);
  const cuerpo = $('#nota-cuerpo')!;
  formatear(cuerpo, conTitulo ? texto.replace(/^ {0,3}#[ \t]+.*$/m, '') : texto, { liga: ligaDe });
  subrayar(cuerpo);
  cuerpo.scrollTop = 0;
  // En Word queda en una auditoría.
  ponerOculto($('#nota-word')!, esta.trabajo === '' && esta.nota.deLeyes === true);
  decir('');
  ponerFlechaNota();
  if (apartado) irA(apartado);
}

export function leerNota(nota: Nota): void {
  hoja ??= hojaDe('nota');
  atras = [];
  // Se mide ya a la vista.
  hoja.abrir();
  pintar(conTipos(nota.de ?? laQueSeVe(), nota));
}

async function copiar(): Promise<void> {
  if (!actual) return;
  const { nota, citas } = actual;
  const visible = enNota(conTituloSinRaya(nota.texto), cita => citas.get(cita.trim())?.tipo);
  const si = await alPortapapeles(paraCopiar(comoSeLee(visible), { ligas: true }));
  decir(
    si ? 'Copiada con su formato: pégala en tu correo o en un documento.' : 'No se pudo copiar.',
    !si,
  );
}

async function enWord(): Promise<void> {
  const esta = actual;
  if (!esta) return;
  const { trabajo, nota } = esta;
  const guarda = $<HTMLButtonElement>('#nota-word')!;
  const siYaSeFue = paraDecirDespues();
  const yaContesto = enEspera(guarda);
  const dicho = await varemo
    .notaEnWord({ trabajo, id: nota.id, titulo: nota.titulo })
    .catch(() => ({ error: 'No se pudo guardar en Word.' }));
  yaContesto();
  if (actual !== esta) {
    if ('error' in dicho) siYaSeFue(`“${nota.titulo}” no se guardó en Word. ${dicho.error}`);
    return;
  }
  if ('cancelado' in dicho) return;
  if ('error' in dicho) decir(dicho.error, true);
  else decir('Guardada en Word: ahí está, lista para el legajo.');
}

export function iniciarNotas(): void {
  $('#nota-atras')!.addEventListener('click', () => {
    const anterior = atras.pop();
    if (anterior) pintar({ ...anterior, nota: { ...anterior.nota, apartado: null } });
    else pilaHojas.regresar('nota');
  });
  $('#nota-copiar')!.addEventListener('click', () => void copiar());
  $('#nota-word')!.addEventListener('click', () => void enWord());
  new MutationObserver(() => {
    if (!$('#nota')!.hidden) return;
    actual = null;
    atras = [];
    $('#nota-cuerpo')!.replaceChildren(nodo('p'));
  }).observe($('#nota')!, { attributeFilter: ['hidden'] });
}
