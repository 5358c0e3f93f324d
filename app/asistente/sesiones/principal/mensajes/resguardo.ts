// Lo que la persona escribió y el asistente todavía no lee, junto al chat guardado: lo que tiene en su
// caja sin mandar y lo que espera a que acabe el paso. Si la aplicación o la compu se apagan, lo de la
// caja vuelve a ella y lo que esperaba aparece en el chat. Nunca se manda solo otra vez.
import { join } from 'node:path';
import * as cuadernos from '../../../../cimientos/carpetas/principal/cuadernos.ts';
import { esRegistro, textos } from '../../../../cimientos/nucleo/comun/formas.ts';
import { anoPedido } from '../../../../cimientos/nucleo/principal/ano.ts';
import type { Escrito } from '../../comun/registros.ts';

export interface PorDecir {
  id: string;
  texto: string;
  adjuntos: readonly string[];
  /** Lo que va bajo su burbuja. */
  nota?: string | undefined;
  /** La hora con que se anota en el chat, o desde cuándo está en la caja: dice si ya quedó en él. */
  t?: string;
  /** Ya no espera: la persona lo tiene de vuelta en su caja. */
  devuelto?: true;
  /** El año que se veía al escribirlo en la caja: en otro de la misma auditoría no sale. */
  ejercicio?: string;
  /** Lo de la caja que ya iba en camino dice de cuál mensaje es: si llegó a esperar, está en él. */
  de?: string;
}

/** El lugar de lo que está en la caja; lo demás lleva la id de su mensaje. */
const CAJA = 'caja';

const ruta = (trabajo: string) => join(trabajo, '_control', 'en_espera.json');

function leer(trabajo: string): PorDecir[] {
  const lista = cuadernos.leerJson(ruta(trabajo));
  return Array.isArray(lista)
    ? lista
        .filter(m => esRegistro(m) && typeof m.id === 'string' && typeof m.texto === 'string')
        .map(m => ({ ...m, adjuntos: textos(m.adjuntos) }))
    : [];
}

const llaveDe = ({ texto, adjuntos }: Pick<PorDecir, 'texto' | 'adjuntos'>): string =>
  JSON.stringify([texto.trim(), ...adjuntos]);
const esIgual = (uno: PorDecir, otro: PorDecir): boolean => llaveDe(uno) === llaveDe(otro);

/** Lo trae de su carpeta: hay que hacerlo antes de leerlo o de cambiarlo. Contesta si estaba dañado. */
export const traerResguardo = (trabajo: string): Promise<boolean> =>
  cuadernos.traerLista(ruta(trabajo));

export const resguardoConocido = (trabajo: string): boolean => cuadernos.conocido(ruta(trabajo));

function cambiar(trabajo: string, cambio: (lista: PorDecir[]) => PorDecir[]): void {
  const lista = cambio(leer(trabajo));
  if (lista.length === 0) cuadernos.quitar(ruta(trabajo));
  else cuadernos.poner(ruta(trabajo), JSON.stringify(lista), { modo: 0o600 });
}

export const leerResguardo = (trabajo: string): PorDecir[] =>
  leer(trabajo).filter(m => m.id !== CAJA && !m.devuelto);

/** Lo que salió de la caja ya está aquí: la página todavía no la ha vaciado. */
export const resguardar = (trabajo: string, mensaje: PorDecir): void =>
  cambiar(trabajo, lista => [
    ...lista
      .filter(m => m.id !== mensaje.id)
      .map(m => (m.id === CAJA && esIgual(m, mensaje) ? { ...m, de: mensaje.id } : m)),
    mensaje,
  ]);

export const ponerHora = (trabajo: string, id: string, t: string): void =>
  cambiar(trabajo, lista => lista.map(m => (m.id === id ? { ...m, t } : m)));

export const soltarResguardo = (trabajo: string, id: string): void =>
  cambiar(trabajo, lista => lista.filter(m => m.id !== id));

/** Un mensaje que esperaba regresa a la persona. */
export const devolver = (trabajo: string, id: string, t: string): void =>
  cambiar(trabajo, lista => lista.map(m => (m.id === id ? { ...m, t, devuelto: true } : m)));

const enElMismoAno = (trabajo: string, { ejercicio }: PorDecir): boolean =>
  !ejercicio || ejercicio === anoPedido(trabajo);

/** Lo que la persona tiene escrito sin mandar: lo de la caja y, después, lo que se le devolvió. */
export const leerCaja = (trabajo: string): PorDecir[] => {
  const lista = leer(trabajo);
  const llegaron = new Set(lista.map(m => m.id));
  const enLaCaja = lista.filter(
    m => m.id === CAJA && enElMismoAno(trabajo, m) && !(m.de && llegaron.has(m.de)),
  );
  return [...enLaCaja, ...lista.filter(m => m.devuelto)];
};

/**
 * Guarda la caja como está en la página. `conserva` son los mensajes que para ella siguen en espera: si
 * uno ya se le devolvió, todavía no lo trae. Con «todo», tampoco ha traído lo que estaba en la caja.
 */
export const guardarCaja = (
  trabajo: string,
  cajas: Escrito['cajas'],
  conserva: readonly string[] | 'todo',
  t: string,
): void =>
  cambiar(trabajo, lista => {
    const desde = new Map(lista.map(m => [llaveDe(m), m.t]));
    const sigue = (m: PorDecir) =>
      m.id === CAJA ? !enElMismoAno(trabajo, m) : !m.devuelto || conserva.includes(m.id);
    const ejercicio = anoPedido(trabajo);
    return [
      ...lista.filter(m => conserva === 'todo' || sigue(m)),
      ...cajas
        .filter(({ texto, archivos }) => texto.trim() || archivos.length > 0)
        .map(({ texto, archivos, de, t: salio = t }) => ({
          ...(de && { de }),
          ...(ejercicio && { ejercicio }),
          id: CAJA,
          texto,
          adjuntos: archivos,
          t: desde.get(llaveDe({ texto, adjuntos: archivos })) ?? salio,
        })),
    ];
  });
