// Una auditoría: lo que te espera en ella, cómo va, sus notas y sus fechas.

import { masNueva } from '../../app/agenda/agenda/comun/mas_nueva.ts';
import { contar, ESTADOS, leyenda } from '../../app/cimientos/panel/comun/estados.ts';
import { $, con, nodo, type Quiza } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { conMinuscula } from '../../app/cimientos/texto/comun/fecha.ts';
import { alDia } from '../../app/distancia/copias/comun/al_dia.ts';
import { conEjercicio } from '../../app/distancia/copias/comun/nombres.ts';
import { type Copia, leerCopia } from '../copia/leer.ts';
import { claveDe, porSuLlave, type Vista } from '../copia/registros.ts';
import { donde, mostrar, viene } from '../marco/pantallas.ts';
import {
  botones,
  filaTocable,
  grupo,
  pastillas,
  segundo,
  sePregunta,
  vacio,
} from '../marco/piezas.ts';
import { ahora } from '../marco/reloj.ts';
import { alDiaLoQueSeCuenta } from './contar/abrir.ts';
import { pintarEspera } from './espera.ts';
import { pintarFechas } from './fechas.ts';
import { elOrigen, memoria, type Pestana } from './memoria.ts';
import { leerNota, leerResumen } from './nota.ts';
import { loContado, tarjetasDeTomas } from './tomas.ts';

function pintarAvance(copia: Copia): HTMLElement[] {
  const { papelesDeTodas: papeles, rubros } = copia;
  const rubrosConPapeles = rubros.flatMap(({ clave, nombre }): Quiza<HTMLElement>[] => {
    const suyos = papeles.filter(({ rubro }) => String(rubro) === String(clave));
    const cuenta = contar(suyos);
    const barra = Object.assign(nodo('progress'), { max: cuenta.total, value: cuenta.listos });
    barra.ariaLabel = `${cuenta.listos} de ${cuenta.total} terminados`;
    return [
      suyos.length > 0 &&
        grupo(
          `rubro-${clave}`,
          nombre,
          [
            barra,
            pastillas(leyenda(cuenta)),
            ...suyos.map(uno =>
              con(
                nodo('p', 'renglon-papel'),
                nodo('span', '', uno.nombre),
                nodo('span', 'nota', ESTADOS[uno.estado] ?? 'Por hacer'),
              ),
            ),
          ],
          { cuantas: suyos.length, abierto: rubros.length <= 3 },
        ),
    ];
  });
  const todos = contar(papeles);
  const barra = Object.assign(nodo('progress'), { max: todos.total || 1, value: todos.listos });
  barra.ariaLabel = 'Papeles terminados';
  const total = con(
    nodo('div', 'tarjeta'),
    nodo('strong', 'cifra', `${todos.listos} de ${todos.total}`),
    nodo('p', 'nota', 'papeles terminados'),
    barra,
    pastillas(leyenda(todos)),
  );
  return [
    ...(papeles.length > 0 ? [total] : [vacio('Todavía no se decide qué papeles lleva.')]),
    ...tarjetasDeTomas(copia),
    ...rubrosConPapeles.filter(uno => uno instanceof HTMLElement),
  ];
}

function pintarNotas(copia: Copia): HTMLElement[] {
  const { notas, resumenSocio } = copia;
  const resumen =
    resumenSocio &&
    con(
      nodo('div', 'tarjeta resumen-socio'),
      nodo('strong', '', resumenSocio.titulo),
      nodo('p', 'nota', 'Lo que hay que saber antes de firmar.'),
      botones(segundo('Leerlo', () => leerResumen(copia))),
    );
  const filas = notas.map(({ ruta, titulo }) =>
    filaTocable({ titulo }, () => leerNota(copia, ruta, titulo)),
  );
  if (!resumen && filas.length === 0) return [vacio('Todavía no hay notas.')];
  return [...(resumen ? [resumen] : []), con(nodo('div', 'tarjeta junta'), ...filas)];
}

const PINTAN = {
  espera: pintarEspera,
  avance: pintarAvance,
  notas: pintarNotas,
  fechas: pintarFechas,
} satisfies Record<Pestana, (copia: Copia) => HTMLElement[]>;

export function pintarAuditoria(): void {
  const { abierta, pestana, vistas } = memoria;
  if (!abierta) return;
  const { hora } = abierta.vista;
  const va = alDia(hora, ahora(), { sinRed: vistas?.sin_red === true });
  const dice = va.startsWith('A') ? conMinuscula(va) : va;
  $('#auditoria-letrero')!.textContent = `La lleva ${abierta.quien} · ${dice}`;
  for (const una of document.querySelectorAll<HTMLElement>('#auditoria-pestanas > button'))
    una.ariaSelected = String(una.dataset.pestana === pestana);
  $('#auditoria-cuerpo')!.replaceChildren(...PINTAN[pestana](abierta));
}

const YA_NO_SALE =
  'Esta auditoría ya no sale en tu celular: ya no es de las tuyas, o su compu dejó de mandar su copia.';
const YA_SE_BORRO =
  'Esta auditoría ya no sale en tu celular: la copia de un legajo cerrado se borra a los 30 días, o ya no es de las tuyas.';

/** Se va a otra: lo que venía en camino ya no se pinta. */
let vez = 0;

export async function verAuditoria(vista: Vista, pestana: Pestana = 'espera'): Promise<void> {
  const esta = ++vez;
  const origen = elOrigen();
  const titulo = conEjercicio(
    vista.resumen?.empresa || vista.nombre || 'Auditoría',
    vista.ejercicio,
  );
  memoria.pestana = pestana;
  memoria.abierta = null;
  $('#auditoria-letrero')!.textContent = 'Abriéndola…';
  $('#auditoria-cuerpo')!.replaceChildren();
  if (donde() !== 'auditoria' && viene('auditoria')) mostrar('todas');
  mostrar('auditoria', { titulo });
  const abierta = await origen.abrir(vista).catch(() => null);
  const copia = abierta && leerCopia(abierta.vista, abierta.archivos, origen.yo);
  const contado = copia && (await loContado(copia, origen));
  if (esta !== vez || memoria.origen !== origen) return;
  if (!copia) {
    $('#auditoria-letrero')!.textContent = '';
    const texto =
      porSuLlave(vista, origen.yo) ??
      'Esta auditoría todavía no está en tu celular: ábrela otra vez con señal.';
    $('#auditoria-cuerpo')!.replaceChildren(vacio(texto));
    return;
  }
  Object.assign(memoria, { abierta: copia, contado });
  pintarAuditoria();
  void origen.seAbrio(vista).catch(() => {});
}

/**
 * La abierta se pone al día en su lugar, también mientras se lee uno de sus papeles. `false`, sin tocar nada, si la persona
 * ya se fue de ella.
 */
export async function alDiaLaAbierta(): Promise<boolean> {
  const [esta, antes] = [vez, memoria.abierta];
  if (!antes) return false;
  const origen = elOrigen();
  const lista = await origen.lista();
  const suyas = lista.vistas.filter(
    ({ empresa, ejercicio }) =>
      empresa === antes.vista.empresa && ejercicio === antes.vista.ejercicio,
  );
  const misma = suyas.find(una => claveDe(una) === claveDe(antes.vista));
  // Si pasó a otra compu, se sigue con la copia de ésa. Con poca señal se lee la de antes hasta que baje.
  const nueva = misma ?? suyas.toSorted(masNueva)[0];
  const abierta = nueva && (await origen.abrir(nueva).catch(() => null));
  const copia = abierta && leerCopia(abierta.vista, abierta.archivos, origen.yo);
  const contado = copia && !misma ? await loContado(copia, origen) : memoria.contado;
  if (esta !== vez || memoria.abierta !== antes || !viene('auditoria')) return false;
  // Mientras bajaba, la persona picó algo: se pone al día a la siguiente.
  if (sePregunta()) return false;
  memoria.vistas = lista;
  // Lo que se lee o se decide más adentro es de la compu de antes: se cambia al regresar.
  if (nueva && !misma && donde() !== 'auditoria') return false;
  if (!nueva && !lista.sin_red) {
    memoria.abierta = null;
    $('#auditoria-letrero')!.textContent = '';
    $('#auditoria-cuerpo')!.replaceChildren(vacio(antes.cerrada ? YA_SE_BORRO : YA_NO_SALE));
  }
  if (!copia) return false;
  Object.assign(memoria, { abierta: copia, contado });
  if (!misma) void origen.seAbrio(nueva).catch(() => {});
  if (donde() === 'contar') alDiaLoQueSeCuenta(copia);
  // Si no está a la vista, se pinta al regresar a ella.
  if (donde() !== 'auditoria') return true;
  const lugar = scrollY;
  pintarAuditoria();
  scrollTo(0, lugar);
  return true;
}

export function prepararAuditoria(): void {
  $('#auditoria-pestanas')!.addEventListener('click', e => {
    const boton = (e.target as Element).closest<HTMLElement>('[data-pestana]');
    if (!boton) return;
    memoria.pestana = boton.dataset.pestana as Pestana;
    pintarAuditoria();
  });
}
