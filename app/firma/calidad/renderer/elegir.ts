// Uno de los socios del despacho, entre los que pueden.
import { NOMBRE_TITULAR } from '../../../cimientos/nube/comun/palabras.ts';
import { sinDespacho } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { campoTexto } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { opcionesSimples } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { Excluye, SocioElegible } from '../comun/elegibles.ts';

const SIN_SOCIOS = 'No se pudo saber quiénes son socios del despacho.';
const OTRA_VEZ = 10_000;

/** El titular que todavía no dice cómo se llama viene sin nombre. */
export async function traerSocios(
  excluye: Excluye,
): Promise<{ lista: SocioElegible[] } | { error: string }> {
  const dicho = await varemo.calidadSocios(excluye).catch(() => ({ error: SIN_SOCIOS }));
  if ('error' in dicho) return dicho;
  return { lista: dicho.lista.map(uno => ({ ...uno, nombre: uno.nombre || NOMBRE_TITULAR })) };
}

/** Salen solos en cuanto la nube conteste: lo que la persona ya escribió se queda donde está. */
export function traerDespues(caja: HTMLElement, traer: () => Promise<void>): void {
  if (!sinDespacho()) setTimeout(() => caja.isConnected && void traer(), OTRA_VEZ);
}

/** Sin despacho no hay otro socio: la revisa alguien de fuera, y de esa persona se sabe el nombre. */
export function nombrarDeFuera(antes: string) {
  const campo = campoTexto('Quién la revisa: su nombre completo', 'Quién la revisa', 120);
  campo.value = antes;
  const caja = con(
    nodo('div', 'calidad-revisores'),
    campo,
    nodo(
      'p',
      'nota chica',
      'Alguien que no trabaje en esta auditoría, con la competencia y la autoridad que pide la norma. Lo que revise y concluya lo anotas tú, con su nombre.',
    ),
  );
  return { caja, valor: () => campo.value.trim() || null };
}

/** `antes` sigue escogido aunque ya no se ofrezca; `notaDe`, lo que se dice de los que no pueden. */
export function elegirSocio(
  rotulo: string,
  excluye: Excluye,
  antes: string | null,
  notaDe: (socios: readonly SocioElegible[]) => string,
) {
  const caja = con(
    nodo('div', 'calidad-revisores'),
    nodo('p', 'nota', 'Trayendo a los socios del despacho…'),
  );
  let escogido = () => antes;

  function pintar(socios: readonly SocioElegible[], error: string | null) {
    const pueden = socios.filter(({ puede }) => puede);
    const riel =
      pueden.length > 0 &&
      opcionesSimples(
        rotulo,
        pueden.map(({ id, nombre }) => ({ valor: id, texto: conMayuscula(nombre) })),
        escogido(),
        () => {
          escogido = () => (riel ? riel.valor() : null);
        },
        false,
      );
    const nota = error ?? notaDe(socios);
    caja.replaceChildren(nodo('p', 'nota', `${rotulo}:`));
    con(caja, riel, nota && nodo('p', 'nota chica', nota));
  }
  async function traer() {
    const dicho = await traerSocios(excluye);
    if (!('error' in dicho)) return pintar(dicho.lista, null);
    pintar([], dicho.error);
    traerDespues(caja, traer);
  }
  void traer();
  return { caja, valor: () => escogido() };
}
