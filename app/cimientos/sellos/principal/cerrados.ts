// Qué legajos cerró una persona: lo que lleva su sello. El plugin cuenta igual (`plugin/expediente/legajo.py`).
import { join } from 'node:path';
import { puerta } from '../../carpetas/principal/puerta.ts';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import { elDia } from '../../texto/comun/fecha.ts';
import { seSella } from '../comun/aprobados.ts';
import { sellosBuenos } from './sellados.ts';

/** El día en que se cerró el de cada ejercicio. */
export type LegajosCerrados = (trabajo: string) => Promise<Record<string, string>>;

const dia = (legajo: unknown): string | null => {
  const cerrado = esRegistro(legajo) ? legajo.cerrado : null;
  return elDia(cerrado) || null;
};

/** Los ejercicios cerrados a los que se les está haciendo un cambio. */
export type ConCambioAbierto = (trabajo: string) => Promise<string[]>;

type Llaves = () => Promise<readonly string[] | null>;

async function leer(trabajo: string, llaves: Llaves) {
  const en = (nombre: string) => join(trabajo, '_control', nombre);
  const [avance, dicho, suyas] = await Promise.all([
    puerta.leerJson(en('avance.json')),
    puerta.datos(en('sellos.jsonl')).then(hay => (hay ? puerta.leer(en('sellos.jsonl')) : null)),
    llaves(),
  ]);
  const ejercicios = esRegistro(avance) && esRegistro(avance.ejercicios) ? avance.ejercicios : {};
  return { sellos: sellosBuenos(dicho ?? '', suyas), ejercicios: Object.entries(ejercicios) };
}

export const crearConCambioAbierto =
  (llaves: Llaves): ConCambioAbierto =>
  async trabajo => {
    const { sellos, ejercicios } = await leer(trabajo, llaves);
    const loAbrioAlguien = (id: string) =>
      sellos.some(({ decide, que }) => decide === 'cambiar' && que.id === id);
    return ejercicios.flatMap(([ejercicio, suyo]) => {
      const legajo = esRegistro(suyo) && esRegistro(suyo.legajo) ? suyo.legajo : {};
      const cambios = Array.isArray(legajo.cambios) ? legajo.cambios.filter(esRegistro) : [];
      const abierto = cambios.find(({ estado }) => estado === 'abierto');
      return abierto && loAbrioAlguien(`${ejercicio} ${abierto.id}`) ? [ejercicio] : [];
    });
  };

export const crearLegajosCerrados =
  (llaves: Llaves): LegajosCerrados =>
  async trabajo => {
    const { sellos, ejercicios } = await leer(trabajo, llaves);
    return Object.fromEntries(
      ejercicios.flatMap(([ejercicio, suyo]) => {
        const sello = sellos.findLast(
          ({ decide, que }) => decide === 'cerrar' && que.ejercicio === ejercicio,
        );
        // Lo que la auditoría ya traía vale como está escrito mientras no se selle.
        const escrito = seSella(sellos, 'cerrar') ? null : esRegistro(suyo) && suyo.legajo;
        const cerrado = dia(sello?.que.legajo ?? escrito);
        return cerrado ? [[ejercicio, cerrado]] : [];
      }),
    );
  };
