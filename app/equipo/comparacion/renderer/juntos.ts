// «Los dos juntos»: las páginas de los dos papeles, lado a lado, en imágenes que se abren con su programa.
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { dejarAviso } from '../../../cimientos/piezas/renderer/botones/globo.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../cimientos/piezas/renderer/pantalla.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { ComparisonSheet } from '../comun/hoja.ts';

export interface Abierta {
  readonly trabajo: Trabajo;
  readonly id: string;
}

interface LaHoja {
  /** El papel de la hoja que se ve. */
  abierta(): Abierta | null;
  pintar(nueva: ComparisonSheet): void;
}

const RESALTAN_MS = 1800;
const OTRA_VEZ = 'No se pudieron armar las páginas: intenta otra vez.';

let hoja: LaHoja;
let vista: ComparisonSheet | null = null;
/** Una que ya no estaba se arma de nuevo una vez: si vuelve a faltar, se dice. */
let rearmando = false;
let reloj: ReturnType<typeof setTimeout> | undefined;
/** Los que se están armando, aunque ya se vea otro papel. */
const armando = new Set<string>();

const llave = ({ trabajo, id }: Abierta) => `${trabajo} ${id}`;
const suBoton = () => $<HTMLButtonElement>('#contra-foto')!;

/** Abre esa página; si ya no está en su carpeta, arma todas otra vez. */
export async function verPagina(picado: HTMLElement, pagina: number): Promise<void> {
  const esta = hoja.abierta();
  if (!esta) return;
  let falta = false;
  const pedido = varemo
    .contraAbrir({ id: esta.id, lado: 'foto', pagina }, esta.trabajo)
    .then(dicho => {
      falta = 'sinPagina' in dicho && !rearmando;
      return falta ? { ok: true } : dicho;
    });
  await abrirDesde(picado, pedido);
  if (!falta || hoja.abierta() !== esta) return;
  rearmando = true;
  await armar(esta);
  rearmando = false;
}

/** Una sola se abre; entre varias, la persona escoge. */
function irALasPaginas(): void {
  const paginas = vista?.foto?.paginas ?? [];
  const [primera] = paginas;
  if (paginas.length === 1 && primera !== undefined) {
    void verPagina(suBoton(), primera);
    return;
  }
  const [caja, bloque, botones] = ['#contra-cuerpo', '#contra-foto-bloque', '#contra-paginas'].map(
    cual => $(cual)!,
  ) as [HTMLElement, HTMLElement, HTMLElement];
  const arriba = bloque.getBoundingClientRect().top - caja.getBoundingClientRect().top;
  caja.scrollBy({ top: arriba - 8, behavior: comoDesplazar() });
  botones.querySelector('button')?.focus({ preventScroll: true });
  clearTimeout(reloj);
  botones.classList.add('resaltan');
  reloj = setTimeout(() => botones.classList.remove('resaltan'), RESALTAN_MS);
}

async function armar(esta: Abierta): Promise<void> {
  const suyo = suBoton();
  const yaContesto = enEspera(suyo);
  armando.add(llave(esta));
  ponerTexto(suyo, 'Armando las páginas…');
  const dicho = await varemo
    .contraFoto(esta.id, esta.trabajo)
    .catch(() => ({ error: OTRA_VEZ, hoja: undefined }));
  armando.delete(llave(esta));
  const ahora = hoja.abierta();
  // Con la hoja cerrada, la persona ya está en otra cosa: al volver a abrirla, ahí están.
  if (!ahora || llave(ahora) !== llave(esta) || $('#contra-equipo')!.hidden) return;
  yaContesto();
  const nueva = dicho.hoja ?? vista;
  if (nueva) hoja.pintar(nueva);
  if (dicho.error) dejarAviso(suyo, { estado: dicho.error });
  else irALasPaginas();
}

export function pintarJuntos(dicha: ComparisonSheet): void {
  vista = dicha;
  const { foto, puedeFoto, procedimientos, puedeMarcar } = dicha;
  const paginas = foto?.paginas ?? [];
  const iguales = foto !== null && paginas.length === 0 && foto.igual;
  ponerOculto($('#contra-foto-bloque')!, soloVer !== null || (paginas.length === 0 && !foto?.nota));
  ponerOculto($('#contra-foto-que')!, paginas.length === 0);
  $('#contra-paginas')!.replaceChildren(
    ...paginas.map(pagina => {
      const suya = boton('boton-vidrio', `Página ${pagina}`, () => verPagina(suya, pagina));
      return suya;
    }),
  );
  ponerTexto($('#contra-foto-nota')!, foto?.nota ?? '');
  ponerOculto($('#contra-foto-nota')!, !foto?.nota);

  const esta = hoja.abierta();
  const seArma = esta !== null && armando.has(llave(esta));
  const deNuevo = foto !== null && paginas.length === 0;
  const dice = deNuevo ? 'Intentar otra vez' : 'Ver los dos juntos';
  suBoton().disabled = seArma;
  ponerTexto(suBoton(), seArma ? 'Armando las páginas…' : dice);
  ponerOculto(suBoton(), !puedeFoto || iguales);
  // Uno solo es el principal, el último que se ve.
  const abre = (iguales || (procedimientos !== null && !puedeFoto)) && !puedeMarcar;
  const abren = [$('#contra-abrir-varemo')!, $('#contra-abrir-equipo')!];
  const ultimo = abren.findLast(uno => !uno.hidden);
  for (const uno of abren) {
    uno.classList.toggle('boton-acento', abre && uno === ultimo);
    uno.classList.toggle('boton-vidrio', !(abre && uno === ultimo));
  }
}

export function iniciarJuntos(suya: LaHoja): void {
  hoja = suya;
  suBoton().addEventListener('click', () => {
    const esta = hoja.abierta();
    if (vista?.foto?.paginas.length) irALasPaginas();
    else if (esta) void armar(esta);
  });
}
