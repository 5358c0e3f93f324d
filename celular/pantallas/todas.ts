// Todas las auditorías que ve esta persona: quién lleva cada una, qué tan al día está y qué le espera en ella.
import { desdeCopias as fechasDeCopias } from '../../app/agenda/agenda/comun/fuentes.ts';
import { armar } from '../../app/agenda/agenda/comun/hoja.ts';
import type { Abrir } from '../../app/agenda/agenda/comun/registros.ts';
import { desdeCopias } from '../../app/agenda/semana/comun/fuentes.ts';
import { hoja } from '../../app/agenda/semana/comun/hoja.ts';
import type { Pastilla } from '../../app/cimientos/panel/comun/estados.ts';
import { $, con, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { alfabetico } from '../../app/cimientos/texto/comun/orden.ts';
import { filaDe, loQueLeToca } from '../../app/distancia/copias/comun/fila.ts';
import { conEjercicio, nombreDe } from '../../app/distancia/copias/comun/nombres.ts';
import { preguntasQueEsperan } from '../../app/distancia/copias/comun/pastillas.ts';
import { CERRADO } from '../../app/distancia/copias/comun/resumen.ts';
import { cadaPapelUnaVez } from '../../app/distancia/copias/comun/una_vez.ts';
import { conLoDecidido } from '../../app/distancia/copias/comun/ya_decidido.ts';
import { comoSocio, faltaLaPlaneacion, porConcluir } from '../copia/leer.ts';
import { claveDe, type Lista, quienLaLleva, type Vista, type Yo } from '../copia/registros.ts';
import { mostrar } from '../marco/pantallas.ts';
import { filaTocable, grupo, pastillas, sePregunta, vacio } from '../marco/piezas.ts';
import { ahora } from '../marco/reloj.ts';
import { verAuditoria } from './auditoria.ts';
import { filas as decididas, elOrigen, memoria, type Pestana } from './memoria.ts';
import { otrasCompus } from './otra_compu.ts';

const CABEN = 2;
const cuantas = ({ texto }: Pastilla) => Number.parseInt(texto, 10) || 1;

/** Lo primero que espera, y cuántas cosas más. */
function loQueEspera(espera: readonly Pastilla[], porCalificar: number): Pastilla[] {
  const todas: Pastilla[] = [
    ...(porCalificar > 0
      ? [{ tono: 'azul' as const, texto: `${porCalificar} por calificar` }]
      : []),
    ...espera,
  ];
  const mas = todas.slice(CABEN).reduce((suma, una) => suma + cuantas(una), 0);
  const primeras = todas.slice(0, CABEN);
  if (todas.length === 0) return [{ tono: 'ok', texto: 'Nada urgente' }];
  return mas > 0 ? [...primeras, { tono: '', texto: `${mas} más` }] : primeras;
}

/** Le cambiaron el papel a auxiliar, y le queda su celular de antes: lo que espera en las suyas lo decide alguien más. */
const haceSoloPapeles = ({ rol, titular }: Yo): boolean => rol === null && !titular;

function filaDeLaLista(dicha: Vista, lista: Lista, hoy: number): HTMLElement {
  const { yo } = elOrigen();
  const una: Vista = haceSoloPapeles(yo) ? { ...dicha, porque: 'papel' } : dicha;
  const { empresa, ejercicio } = una;
  const clave = claveDe(una);
  // Otra de sus compus ya sabe que se cerró.
  const seCerro = lista.vistas.some(
    otra =>
      otra.empresa === empresa && otra.ejercicio === ejercicio && otra.resumen?.legajo === CERRADO,
  );
  const quien = {
    yo: yo.persona.id,
    rol: yo.rol ?? 'socio',
    titular: yo.titular === true,
    juntar: false,
    cerradas: new Set(seCerro ? [clave] : []),
  };
  const suya = filaDe({ clave, empresa, ejercicio, compus: [una] }, lista, hoy, quien);
  const estado = suya.enLinea === false ? ' · apagada' : '';
  const faltan = porConcluir(una, yo).length;
  const espera: Pastilla[] = [
    ...(faltaLaPlaneacion(una, yo)
      ? [{ tono: 'warn' as const, texto: '1 planeación por aprobar' }]
      : []),
    ...suya.espera,
    ...(faltan > 0 ? [{ tono: 'warn' as const, texto: `${faltan} antes de firmar` }] : []),
  ];
  // Quien la ve sólo por un papel suyo no contesta por los demás.
  const leToca = loQueLeToca(una.resumen ?? {}, [una], quien);
  const preguntas = una.porque === 'papel' ? [] : preguntasQueEsperan(leToca, yo.persona.id);
  return filaTocable(
    {
      titulo: suya.titulo,
      dice: [
        `La lleva ${quienLaLleva(una, yo)}`,
        suya.error ?? `${suya.alDia}${estado}`,
        suya.seBorra,
        suya.quitada,
      ],
      chips:
        suya.error || suya.quitada
          ? []
          : suya.legajo
            ? [{ tono: '', texto: suya.legajo }, ...preguntas]
            : loQueEspera(espera, Number(una.resumen?.avance?.por_calificar) || 0),
    },
    () => void verAuditoria(dicha),
  );
}

/** La copia de la que habla un renglón de la semana o de las fechas. */
function abrirla(vistas: readonly Vista[], cual: Abrir | null, pestana: Pestana = 'espera'): void {
  const suya = vistas.find(
    una =>
      cual &&
      'compu' in cual &&
      una.empresa === cual.empresa &&
      una.ejercicio === cual.ejercicio &&
      una.compu === cual.compu,
  );
  if (suya) void verAuditoria(suya, pestana);
}

const LAS_PRIMERAS = 8;

/** Las primeras y, si no caben, cuántas faltan y dónde están. */
function losPrimeros<T>(cosas: readonly T[], fila: (una: T) => HTMLElement, donde: string) {
  const mas = cosas.length - LAS_PRIMERAS;
  const dice = `Y ${mas === 1 ? 'una' : mas} más, en ${donde} de tu compu.`;
  return [...cosas.slice(0, LAS_PRIMERAS).map(fila), mas > 0 && nodo('p', 'nota', dice)];
}

/** Las que siguen, de todas juntas; lo vencido va primero. */
function lasFechas({ vistas }: Lista): HTMLElement[] {
  const { grupos } = armar(fechasDeCopias(vistas), new Date(ahora()), { conFiltro: false });
  const cosas = grupos.flatMap(uno => (uno.clave === 'sin' ? [] : uno.cosas));
  const fila = (una: (typeof cosas)[number]) =>
    filaTocable(
      {
        titulo: una.que,
        dice: [una.auditoria],
        chips: [{ tono: una.tono, texto: una.chip }],
      },
      () => abrirla(vistas, una.abrir, 'fechas'),
    );
  const filas = losPrimeros(cosas, fila, 'la agenda');
  const como = { cuantas: cosas.length, abierto: false };
  const suyo = grupo('fechas', 'Las fechas que siguen', filas, como);
  return suyo ? [suyo] : [];
}

function laSemana({ vistas }: Lista): HTMLElement[] {
  const { yo } = elOrigen();
  // La que sólo lleva la compu de un auxiliar la aprueba ahí: desde aquí no decide en ninguna.
  const suyas = desdeCopias(cadaPapelUnaVez(vistas)).map(una => ({ ...una, varias: true }));
  const quien = {
    personaId: yo.persona.id,
    nombre: yo.persona.nombre,
    noFirma: comoSocio(yo) === null,
    auxiliar: haceSoloPapeles(yo),
  };
  const semana = hoja(suyas, quien, new Date(ahora()));
  if (semana.vacia) return [];
  // Lo urgente sale también en su sección.
  const todas = [...semana.urgente, ...semana.secciones.flatMap(una => una.cosas)];
  const cosas = [...new Map(todas.map(una => [una.clave, una])).values()];
  const fila = (una: (typeof cosas)[number]) =>
    filaTocable(
      {
        titulo: una.texto,
        dice: [una.auditoria],
        chips: una.chip ? [{ tono: una.tono, texto: una.chip }] : [],
      },
      () => abrirla(vistas, una.abrir, una.fecha ? 'fechas' : 'espera'),
    );
  const suyo = grupo(
    ...(['semana', 'Lo de tu semana'] as const),
    [
      con(nodo('div', 'semana-cuentas'), pastillas(semana.pastillas)),
      ...losPrimeros(cosas, fila, '“Lo de tu semana”'),
    ],
    { cuantas: semana.total, abierto: false },
  );
  return suyo ? [suyo] : [];
}

export function pintarTodas(): void {
  if (!memoria.vistas) return;
  // Lo que ya decidió no le espera, aunque su compu todavía no lo aplique.
  const lista = {
    ...memoria.vistas,
    vistas: conLoDecidido(memoria.vistas.vistas, decididas()),
  };
  const letrero = $('#todas-letrero')!;
  letrero.hidden = !lista.sin_red;
  letrero.textContent = lista.sin_red ? 'Sin señal: ves lo último que llegó.' : '';
  $('#todas-semana')!.replaceChildren(
    ...otrasCompus(lista.otras_compus, traerLista),
    ...laSemana(lista),
  );
  $('#todas-fechas')!.replaceChildren(...lasFechas(lista));
  // Como en la compu: las copias de una misma auditoría quedan juntas.
  const enOrden = lista.vistas.toSorted((a, b) => alfabetico(nombreDe(a), nombreDe(b)));
  const filas = enOrden.map(una => filaDeLaLista(una, lista, ahora()));
  const nada =
    lista.copia === false
      ? 'La copia para el socio está apagada en tu despacho: se prende en “Tu cuenta”, en la compu.'
      : lista.no_puede
        ? 'Con tu papel en el despacho no se ven auditorías desde el celular. Si te toca llevar alguna, pídele al titular el papel de encargado.'
        : lista.sin_red
          ? 'Todavía no llega ninguna auditoría a este celular. Salen aquí en cuanto vuelva la señal.'
          : 'Todavía no hay ninguna auditoría que ver. Salen aquí en cuanto su compu mande su copia.';
  $('#todas-lista')!.replaceChildren(...(filas.length > 0 ? filas : [vacio(nada)]));
  const sin = (lista.sin_copia ?? []).filter(({ nombre }) => nombre);
  $('#todas-sin')!.replaceChildren(
    ...sin.map(una =>
      con(
        nodo('div', 'tarjeta apagada'),
        nodo('strong', '', conEjercicio(una.nombre!, una.ejercicio)),
        nodo('p', 'nota', `Todavía no manda su copia ${quienLaLleva(una, elOrigen().yo)}.`),
      ),
    ),
  );
}

/** La trae la nube, si contesta; si no, la última que llegó. `sola`: sin quitar la pregunta que se está leyendo. */
export async function traerLista({ sola = false } = {}): Promise<void> {
  const origen = elOrigen();
  const lista = await origen.lista();
  // Mientras llegaba, se cerró.
  if (memoria.origen !== origen) return;
  memoria.vistas = lista;
  if (!sola || !sePregunta()) pintarTodas();
}

export function verTodas(): void {
  mostrar('todas');
  pintarTodas();
}
