// Cambiar el nombre de la auditoría abierta. Si se está trabajando en ella, la hoja espera y lo cambia sola.

import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import type { RespuestaNombre } from '../../../cimientos/nucleo/comun/alta.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo, sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import {
  alPintarVisor,
  type Pintor,
  verYa,
  visor,
} from '../../../cimientos/panel/renderer/visor.ts';
import { iconoEn, ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { fallaDelNombre, nombreNuevo, parecidaAlRenombrar } from '../comun/nombre_nuevo.ts';
import { filasDespacho, leerFilasDespacho } from './despacho/lista.ts';
import { pintarAuditorias } from './lista.ts';

const OTRA_VEZ = 8000;
const NO_SE_PUDO = 'No se pudo cambiar el nombre: inténtalo otra vez.';
const YA_NO_ESPERA =
  'El nombre no se cambió: se está trabajando en la auditoría, y su hoja se cerró antes de que acabara.';
const SOLO_CAMBIA =
  'Cambia sólo el nombre que se ve. Sus años, sus papeles y su trabajo se quedan igual.';

type Estado =
  | { cual: 'editar' }
  | { cual: 'espera'; por: Extract<RespuestaNombre, { ocupada: true }> }
  | { cual: 'listo'; ahora: string };

let hoja: Hoja;
/** De cuál auditoría es la hoja abierta. */
let deCual: { actual: string; trabajo: Trabajo; reloj?: ReturnType<typeof setTimeout> } | null =
  null;

const campo = () => $<HTMLInputElement>('#renombrar-nombre')!;

function decir(...frase: (string | Node)[]): void {
  const mensaje = $('#renombrar-mensaje')!;
  mensaje.classList.remove('es-error');
  mensaje.replaceChildren(...frase);
  ponerOculto(mensaje, frase.length === 0);
}

function decirError(error: string): void {
  decir(error);
  $('#renombrar-mensaje')!.classList.add('es-error');
}

function textoDe(estado: Estado): (string | Node)[] {
  if (estado.cual === 'editar') return [SOLO_CAMBIA];
  if (estado.cual === 'listo')
    return [
      'Ahora se llama ',
      talCual(citado(estado.ahora)),
      `. Sus años y su trabajo siguen igual${sinDespacho() ? '' : ', y tu equipo lo ve en unos minutos'}.`,
    ];
  const sigue = ' El nombre se cambia solo en cuanto termine: puedes dejar este aviso abierto.';
  if (estado.por.por === 'asistente')
    return [`El asistente está trabajando en esta auditoría.${sigue}`];
  const [papel, ...otros] = estado.por.papeles;
  if (otros.length > 0)
    return [
      `En esta auditoría corren ${otros.length + 1} papeles. El nombre se cambia solo en cuanto terminen: puedes dejar este aviso abierto.`,
    ];
  return [
    'En esta auditoría corre ',
    ...(papel ? [talCual(citado(papel))] : ['un papel']),
    `.${sigue}`,
  ];
}

const TITULOS = { editar: 'Cambiar el nombre', espera: 'Esperando a que termine', listo: 'Listo' };

function estadoRenombrar(estado: Estado): void {
  const { cual } = estado;
  ponerTexto($('#renombrar-titulo')!, TITULOS[cual]);
  $('#renombrar-texto')!.replaceChildren(...textoDe(estado));
  if (cual !== 'editar') decir();
  campo().disabled = cual === 'espera';
  for (const elemento of [campo(), $('#renombrar-forma label')!])
    ponerOculto(elemento, cual === 'listo');
  ponerOculto($('#renombrar-como')!, cual !== 'editar');
  ponerOculto($('#renombrar-cancelar')!, cual === 'listo');
  const principal = $<HTMLButtonElement>('#renombrar-cambiar')!;
  ponerOculto(principal, cual === 'espera');
  ponerTexto(principal, cual === 'listo' ? 'Entendido' : 'Cambiar');
  principal.disabled = false;
  if (cual === 'listo') principal.focus();
}

export function cerrarRenombrar(): void {
  clearTimeout(deCual?.reloj);
  deCual = null;
  hoja.cerrar();
}

/** Nada, si ninguna otra se llama parecido. */
function ojo(nuevo: string): (string | Node)[] {
  const esOtro = deCual && nuevo && nuevo !== deCual.actual;
  const otra = esOtro && parecidaAlRenombrar(nuevo, deCual!, filasDespacho);
  if (!otra) return [];
  return [
    'Ojo: ya hay otra con un nombre casi igual, ',
    talCual(citado(otra.nombre)),
    ` ${otra.ejercicio}. Si es la misma empresa, no le cambies el nombre a ésta: ábrela.`,
  ];
}

/** Lo que conviene saber del nombre que se va escribiendo. */
function juzgar(): void {
  const nuevo = nombreNuevo(campo().value);
  const falla = nuevo && fallaDelNombre(nuevo);
  if (falla) decirError(falla);
  else decir(...ojo(nuevo));
}

/** La hoja sigue abierta y es de la auditoría que se ve. */
const sigue = (suya: typeof deCual): boolean =>
  suya !== null && suya === deCual && !hoja.fondo.hidden && visor?.trabajo === suya.trabajo;

async function intentarRenombrar(): Promise<void> {
  const suya = deCual;
  if (!suya || !sigue(suya)) return cerrarRenombrar();
  const nuevo = nombreNuevo(campo().value);
  const falla = fallaDelNombre(nuevo);
  if (falla) return decirError(falla);
  if (nuevo === suya.actual) return cerrarRenombrar();
  $<HTMLButtonElement>('#renombrar-cambiar')!.disabled = true;
  // Si hay que esperar, se vuelve a pedir lo que dice el campo.
  campo().disabled = true;
  const siYaSeFue = paraDecirDespues();
  const respuesta = await varemo.renombrarAuditoria({ nuevo }, suya.trabajo).catch(() => null);
  if (respuesta && 'ok' in respuesta) void pintarAuditorias();
  if (!sigue(suya)) {
    if (!respuesta || 'error' in respuesta) siYaSeFue(respuesta?.error || NO_SE_PUDO);
    else if ('ocupada' in respuesta) siYaSeFue(YA_NO_ESPERA);
    return;
  }
  if (respuesta && 'ocupada' in respuesta) {
    estadoRenombrar({ cual: 'espera', por: respuesta });
    suya.reloj = setTimeout(() => {
      if (!sigue(suya)) siYaSeFue(YA_NO_ESPERA);
      void intentarRenombrar();
    }, OTRA_VEZ);
  } else if (respuesta && 'ok' in respuesta) {
    suya.actual = respuesta.ahora;
    verYa(suya.trabajo, 'empresa', () => respuesta.ahora);
    estadoRenombrar({ cual: 'listo', ahora: respuesta.ahora });
  } else {
    estadoRenombrar({ cual: 'editar' });
    decirError(respuesta?.error || NO_SE_PUDO);
    campo().focus();
  }
}

export function abrirRenombrar(): void {
  if (!visor?.empresa) return;
  clearTimeout(deCual?.reloj);
  deCual = { actual: visor.empresa, trabajo: visor.trabajo };
  campo().value = visor.empresa;
  estadoRenombrar({ cual: 'editar' });
  ponerOculto($('#renombrar-como-equipo')!, sinDespacho());
  decir();
  hoja.abrir(campo());
  campo().select();
  if (filasDespacho.length > 0) return;
  void leerFilasDespacho().then(() => {
    // Si llega cuando ya se pidió cambiarlo, lo que ahí dice es cómo salió.
    if ($('#renombrar-mensaje')!.hidden && !campo().disabled) juzgar();
  });
}

/** Otra compu de su equipo le cambió el nombre a la abierta. */
export function avisarCambio({ de, ahora }: { de: string; ahora: string }): void {
  if (!ahora) return;
  void pintarAuditorias();
  // Lo que se ve es la copia de otra.
  if (soloVer) return;
  const aviso = $('#aviso-nombre')!;
  const dice = con(
    nodo('span'),
    de ? talCual(de) : 'Tu equipo',
    ' le cambió el nombre a esta auditoría: ahora es ',
    talCual(citado(ahora)),
    '.',
  );
  aviso.replaceChildren(
    iconoEn(con(nodo('p'), dice), 'etiqueta'),
    boton('boton-vidrio', 'Entendido', () => ponerOculto(aviso, true)),
  );
  ponerOculto(aviso, false);
  if (visor) verYa(visor.trabajo, 'empresa', () => ahora);
}

export const pintores: readonly Pintor[] = [
  {
    de: ['empresa', 'ejercicio', 'ejemplo', 'equipo', 'correcciones'],
    // Le cambia el nombre a todo el equipo.
    pintar: ({ empresa, ejercicio, ejemplo }) =>
      ponerOculto($('#cambiar-nombre')!, !empresa || !ejercicio || !!ejemplo || auxiliarEnEquipo()),
  },
];

export function iniciarRenombrar(): void {
  hoja = hojaDe('renombrar');
  $('#cambiar-nombre')!.addEventListener('click', abrirRenombrar);
  $('#renombrar-cancelar')!.addEventListener('click', cerrarRenombrar);
  campo().addEventListener('input', juzgar);
  $('#renombrar-forma')!.addEventListener('submit', envio => {
    envio.preventDefault();
    if (campo().hidden) cerrarRenombrar();
    else if (!campo().disabled) void intentarRenombrar();
  });
  let vista: string | null = null;
  alPintarVisor(ahora => {
    if (!ahora) ponerOculto($('#cambiar-nombre')!, true);
    // El aviso y la hoja son de la que se veía.
    if ((ahora?.trabajo ?? null) === vista) return;
    vista = ahora?.trabajo ?? null;
    ponerOculto($('#aviso-nombre')!, true);
    // Si esperaba, al rato dice que ya no se cambió.
    hoja.cerrar();
  });
  varemo.alNombreAuditoria(avisarCambio);
}
