// «Lo que entró a la ficha»: quién confirmó cada cosa y, si no debe estar, cómo quitarla. El asistente
// revisa antes lo que se pide quitar, contra su prueba.

import { leer, porMandar } from '../../../asistente/chat/comun/juntas.ts';
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { juntarEn, juntas } from '../../../asistente/chat/renderer/pedidos/juntas.ts';
import type { SavedChatLine } from '../../../asistente/sesiones/comun/registros.ts';
import type { EntroALaFicha } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { enEsta, laQueSeVe, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { repintarVisor } from '../../../cimientos/panel/renderer/visor.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { conBorrador } from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { $, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { decirEn } from '../../../cimientos/piezas/renderer/un_momento.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { conCitas } from '../../../fuentes/leyes/renderer/citas.ts';
import { CABE_LA_RAZON, dondeFicha, loQueFalta, pideQuitar } from '../comun/palabras.ts';
import { cajaDe, escribirEn } from './cajas.ts';
import { nuevaVez } from './contestar.ts';

type PorQuitar = NonNullable<EntroALaFicha['porQuitar']>;

const NO_SE_PUDO = 'No se pudo quitar; intenta otra vez.';

const QUITAR = {
  letrero: '¿Por qué lo quitas? Una línea…',
  pregunta: '¿Quitarlo de la ficha?',
  explica: 'El asistente lo revisa antes contra su prueba: si la prueba lo sostiene, te lo dice.',
};
const DESHACER = {
  letrero: '¿Por qué lo deshaces? Una línea…',
  pregunta: '¿Deshacer el cambio?',
  explica: 'Regresa lo de antes. El asistente lo revisa antes contra su prueba.',
};

function comoEntro({ ficha, quien, t, quitada, porQuitar }: EntroALaFicha): (Node | string)[] {
  const cambio = ficha.operacion === 'cambiar';
  if (porQuitar)
    return [
      `Pediste ${cambio ? 'deshacerlo' : 'quitarlo'} · el asistente lo revisa antes contra su prueba`,
    ];
  if (quitada)
    return [
      cambio ? 'Lo deshizo ' : 'Lo quitó ',
      talCual(quitada.quien),
      ` · ${fechaCorta(quitada.t)}`,
    ];
  if (!quien) return ['Se agregó solo antes del asistente revisor: lo revisa él'];
  return ['Lo confirmó ', talCual(quien), ` · ${fechaCorta(t)}`];
}

/** Es de toda la auditoría: si se pasa a otro de sus años, sale desde ahí. */
const juntar = (trabajo: Trabajo, id: string, dicho: { mensaje: string; visible: string }) =>
  juntarEn(trabajo, { ...dicho, id: `quitar-${id}`, salio: new Date().toISOString() });

/** `alPedirlo` corre en cuanto queda pedido. */
function quitar({ id, ficha }: EntroALaFicha, alPedirlo: (suyo: PorQuitar) => void): HTMLElement[] {
  const deshace = ficha.operacion === 'cambiar';
  const rotulo = deshace ? 'Deshacer' : 'Quitar';
  const mensaje = nodo('p', 'mensaje-campo');
  mensaje.role = 'status';
  const razon = nodo('textarea');
  razon.maxLength = CABE_LA_RAZON;
  const llave = llaveDe('ficha', laQueSeVe(), id);
  const borrador = conBorrador(razon, () => llave);
  borrador.traer();
  const nombre = nodo('input', 'campo');
  nombre.autocomplete = 'name';
  nombre.placeholder = nombre.ariaLabel = 'Tu nombre, para anotar quién lo quita';
  const abre = boton('boton-vidrio peligro', rotulo, () => {
    ponerOculto(abre, true);
    ponerOculto(nombre, miNombre() !== '');
    // Su renglón no se hace otra vez mientras la persona escribe en él.
    caja.caja.dataset.escribe = '';
    caja.abrir(deshace ? DESHACER : QUITAR);
    escribirEn(caja);
  });
  const cerrar = () => {
    ponerOculto(caja.caja, true);
    ponerOculto(abre, false);
    decirEn(mensaje, '');
    delete caja.caja.dataset.escribe;
    repintarVisor('entraron');
  };
  async function mandar() {
    const quien = miNombre() || nombre.value.replace(/\s+/g, ' ').trim();
    const porque = loQueFalta({ eleccion: 'quitar', rotulo, conRazon: true }, razon.value);
    const falta = porque ?? (quien ? null : 'Escribe quién lo quita.');
    if (falta) {
      decirEn(mensaje, falta, { falla: true });
      escribirEn(caja, porque ? razon : nombre);
      return;
    }
    almacen.setItem('varemo-quien', quien);
    const { trabajo } = enEsta();
    const siYaSeFue = paraDecirDespues();
    const yaContesto = enEspera(caja.manda);
    const vez = nuevaVez();
    revisados.add(vez);
    const pedido = { trabajo, id, quien, razon: razon.value.trim(), vez };
    const dicho = await varemo.quitarDeLaFicha(pedido).catch(() => ({ error: NO_SE_PUDO }));
    yaContesto();
    if ('error' in dicho) {
      // Pudo quedar pedido: si el panel lo dice, el asistente se entera.
      revisados.delete(vez);
      repintarVisor('entraron');
      if (laQueSeVe() === trabajo) return decirEn(mensaje, dicho.error, { falla: true });
      return siYaSeFue(`Lo que pediste quitar de la ficha no quedó. ${dicho.error}`);
    }
    borrador.quitar();
    if (dicho.mensaje) juntar(trabajo, id, dicho);
    alPedirlo({ quien, t: new Date().toISOString(), razon: pedido.razon, vez });
  }
  const caja = cajaDe(razon, rotulo, { alMandar: () => void mandar(), alCancelar: cerrar });
  caja.manda.className = 'boton-vidrio peligro press';
  razon.after(nombre, mensaje);
  razon.addEventListener('input', () => juntas.posponer());
  return [con(nodo('div', 'bloque-botones'), abre), caja.caja];
}

function fila(entro: EntroALaFicha): HTMLElement {
  const { id, ficha, quitada, porQuitar } = entro;
  const dice =
    ficha.operacion === 'cambiar' && ficha.antes
      ? `Cambió “${ficha.antes}” por “${ficha.texto}”`
      : ficha.texto;
  const suya = nodo('div', 'fila-lista fila-papel');
  suya.dataset.entro = id;
  return con(
    suya,
    nodo('p', 'rubro-papel', `${dondeFicha({ ficha })} · ${id}`),
    conCitas(nodo('p', 'nombre-papel'), dice),
    con(nodo('p', 'nota-papel'), ...comoEntro(entro)),
    ...(quitada || porQuitar
      ? []
      : quitar(entro, pedido =>
          suya.replaceChildren(...fila({ ...entro, porQuitar: pedido }).children),
        )),
  );
}

/** Contesta si algo cambió. */
export const pintarEntraron = (todas: readonly EntroALaFicha[]): boolean =>
  ponerLista($('#ficha-entraron-filas')!, todas, { clave: ({ id }) => id, fila }, 'ficha');

const UNA_SEMANA = 7 * 86_400_000;
const revisados = new Set<string>();
/** Cada intento abre un programa: lo que nunca se puede no lo abre con cada cambio del panel. */
const INTENTOS = 20;
const fallidos = new Map<string, number>();

/**
 * Lo que se pidió quitar y no está en la plática ni espera salir: la aplicación se cerró antes de mandarlo. El
 * plugin repite sus palabras a quien trae la misma marca.
 */
export async function pedirLoQueFalto(
  trabajo: Trabajo,
  platicado: readonly SavedChatLine[],
  todas: readonly EntroALaFicha[],
): Promise<void> {
  const guardadas = new Set(leer(almacen, trabajo).map(({ id }) => id));
  for (const { id, ficha, porQuitar } of todas) {
    if (!porQuitar?.vez || guardadas.has(`quitar-${id}`) || revisados.has(porQuitar.vez)) continue;
    revisados.add(porQuitar.vez);
    const { t, ...pedido } = porQuitar;
    const visible = pideQuitar(ficha.texto);
    const falta = porMandar([{ id, mensaje: visible, visible, salio: t }], platicado).length > 0;
    if (!falta || Date.now() - Date.parse(t) > UNA_SEMANA) continue;
    const dicho = await varemo.quitarDeLaFicha({ trabajo, id, ...pedido }).catch(() => null);
    const van = (fallidos.get(porQuitar.vez) ?? 0) + 1;
    if (dicho && 'mensaje' in dicho) juntar(trabajo, id, dicho);
    // Se intenta otra vez cuando el panel traiga algo.
    else if (van < INTENTOS) revisados.delete(porQuitar.vez);
    fallidos.set(porQuitar.vez, van);
  }
}
