// Entrar en la página de Anthropic. Casi siempre regresa sola; si no puede, da un código para pegarlo aquí. El
// código no se guarda ni se anota.

import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { dentroDeLinux } from '../../../cimientos/piezas/renderer/pagina.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { notaDelCodigo } from '../comun/codigo.ts';

/** Lo que se espera antes de pensar que la liga se abrió en otro aparato. */
const OTRO_APARATO = 120_000;

const TERMINA = 'Termina de entrar en la página de Anthropic que se abrió en tu navegador';
const CON_CODIGO = `${TERMINA}: al terminar, Varemo se conecta solo.`;
const EN_LO_DEMAS = `${TERMINA}. Si te llega una liga por correo, ábrela en esta compu.`;
const COPIALO = '¿La página te dio un código? Cópialo y pícale a “Conectar”.';
const YA_NO_SIRVE =
  'No se pudo entrar: ese código ya no sirve. Vuelve a picar “Entrar con Anthropic”.';
const NO_ENTRO = 'No se pudo entrar. Revisa tu internet y vuelve a picar “Entrar con Anthropic”.';
const SIN_PAGINA =
  'Claude Code todavía no da esa página: espera unos segundos, o vuelve a picar “Entrar con Anthropic”.';

let vez = 0;
let esperando = false;
let codigoMandado = false;
let reloj: ReturnType<typeof setTimeout> | undefined;
let revisar: (entro: boolean) => Promise<ClaudeCodeStatus | null> = async () => null;

const detalle = () => $('#conexion-cuenta .conexion-detalle')!;
const campo = () => $<HTMLInputElement>('#conexion-codigo-campo')!;

const decirQueTermine = (conCodigo = dentroDeLinux()) =>
  ponerTexto(detalle(), conCodigo ? CON_CODIGO : EN_LO_DEMAS);

/** Con la cuenta ya no hay liga que buscar en otro aparato; sin ella, una entrada en curso sigue. */
export function alSaberDeLaCuenta(conectada: boolean): void {
  if (!conectada) {
    if (esperando) decirQueTermine();
    return;
  }
  clearTimeout(reloj);
  ponerOculto($('#conexion-otro-aparato')!, true);
}

/** Lo que se ve mientras la persona está en la página de Anthropic. */
export function esperarEntrada(conCodigo = dentroDeLinux()): void {
  codigoMandado = false;
  decirQueTermine(conCodigo);
  ponerOculto($('#conexion-codigo')!, false);
  campo().value = '';
  ponerTexto($('#conexion-codigo-nota')!, COPIALO);
  marcarEspera(true);
  if (conCodigo) $('#conexion-codigo')!.scrollIntoView({ block: 'nearest' });
}

/** Mientras se espera, lo principal pasa en el navegador: volver a empezar queda en segundo lugar. */
function marcarEspera(si: boolean): void {
  esperando = si;
  const { classList } = $('#conexion-cuenta > button')!;
  classList.toggle('boton-acento', !si);
  classList.toggle('boton-vidrio', si);
}

/** Sale mientras la persona anda en otro lado: al volver, su botón no debe estar bajo el pie. */
export function preguntarPorOtroAparato(): void {
  const caja = $('#conexion-otro-aparato')!;
  ponerOculto(caja, false);
  caja.scrollIntoView({ block: 'nearest' });
}

/** La entrada acabó: ya no hay código que pegar ni liga que buscar. */
export function dejarDeEsperarEntrada(): void {
  clearTimeout(reloj);
  marcarEspera(false);
  ponerOculto($('#conexion-otro-aparato')!, true);
  ponerOculto($('#conexion-codigo')!, true);
}

export async function entrarConAnthropic(): Promise<void> {
  const conCodigo = dentroDeLinux();
  const esta = ++vez;
  esperarEntrada(conCodigo);
  ponerOculto($('#conexion-otro-aparato')!, true);
  clearTimeout(reloj);
  reloj = setTimeout(() => {
    if (esta === vez) preguntarPorOtroAparato();
  }, OTRO_APARATO);
  const entro = await varemo.entrar().catch(() => false);
  // Se volvió a picar: ésta ya no es la que espera.
  if (esta !== vez) return;
  // Si la abrió en otro aparato, ahí se le sigue diciendo cómo entrar en éste.
  const preguntado = !$('#conexion-otro-aparato')!.hidden;
  dejarDeEsperarEntrada();
  if (preguntado && !entro) preguntarPorOtroAparato();
  const e = await revisar(entro);
  if (entro || esta !== vez) return;
  if (codigoMandado) ponerTexto(detalle(), YA_NO_SIRVE);
  else if (e?.instalado && !e.conectado) ponerTexto(detalle(), NO_ENTRO);
}

async function mandarCodigo(): Promise<void> {
  const pegado = await varemo
    .pegarCodigo(campo().value)
    .catch(() => ({ ok: false, razon: 'sin-espera' }) as const);
  if ('codigo' in pegado && pegado.codigo) campo().value = pegado.codigo;
  if (pegado.ok) codigoMandado = true;
  ponerTexto($('#conexion-codigo-nota')!, notaDelCodigo(pegado));
}

export function iniciarEntrada(alAcabar: typeof revisar): void {
  revisar = alAcabar;
  $('#conexion-codigo-forma')!.addEventListener('submit', envio => {
    envio.preventDefault();
    void mandarCodigo();
  });
  $('#conexion-otra-pagina')!.addEventListener('click', async () => {
    if (!(await varemo.abrirPaginaCodigo().catch(() => false)))
      ponerTexto($('#conexion-codigo-nota')!, SIN_PAGINA);
  });
  $('#conexion-entrar-otra-vez')!.addEventListener('click', entrarConAnthropic);
  varemo.alEntrando(() => {
    codigoMandado = false;
    ponerTexto($('#conexion-codigo-nota')!, notaDelCodigo({ ok: false, razon: 'incompleto' }));
  });
}
