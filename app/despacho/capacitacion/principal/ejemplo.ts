// La capacitación de gente inventada, para las fotos: nada le llega a la nube.
import { foto as deLaNube } from '../../../cimientos/nube/principal/ejemplo.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { capacitacion } from '../comun/puente.ts';
import type { FirmTraining, PorAnotar } from '../comun/registros.ts';
import { vistaCapacitacion } from '../comun/vista.ts';

export const ejemploCapacitacion = (): FirmTraining => ({
  ve_todos: true,
  evalua: true,
  anota_de_todos: true,
  personas: [
    {
      id: 'p1',
      nombre: 'Laura Medina',
      yo: true,
      rol: 'socio',
      horas: { 2026: 24 },
      cursos: [
        {
          id: 'c1',
          fecha: '2026-09-01',
          horas: 16,
          tema: 'auditoria',
          curso: 'Muestreo en pruebas sustantivas',
          de: 'El colegio de contadores',
        },
        {
          id: 'c2',
          fecha: '2026-03-01',
          horas: 8,
          tema: 'etica',
          curso: 'Independencia en despachos medianos',
        },
      ],
    },
    {
      id: 'p2',
      nombre: 'Ana Solís',
      rol: 'encargado',
      horas: { 2026: 12 },
      cursos: [
        {
          id: 'c3',
          fecha: '2026-08-01',
          horas: 12,
          tema: 'contabilidad',
          curso: 'Arrendamientos: reconocimiento y revelación',
        },
      ],
      competencia: {
        texto: 'Puede llevar sola una auditoría mediana; le falta consolidación.',
        quien: 'Laura Medina',
        fecha: '2026-10-01T17:00:00Z',
      },
    },
    { id: 'p3', nombre: 'Luis Mora' },
  ],
});

/** Lo que una escena de fotos puede cambiar o leer. */
export const foto = {
  anotados: [] as PorAnotar[],
};

/** Como la ve la persona de la cuenta que se enseña: un socio evalúa; los demás sólo ven lo suyo. */
function laSuya(): FirmTraining {
  const { personas, ...derechos } = ejemploCapacitacion();
  if (deLaNube.cuenta === 'socio') return { ...derechos, personas, anota_de_todos: false };
  const soloLoSuyo = ['persona', 'auxiliar'].includes(deLaNube.cuenta);
  return soloLoSuyo ? { personas: personas.filter(una => una.yo) } : { ...derechos, personas };
}

export const ejemplo: Respuestas<typeof capacitacion> = {
  capacitacion: () => vistaCapacitacion({ datos: { ...laSuya() } }, '2026'),
  anotarCapacitacion(que) {
    foto.anotados.push(que);
    return { ok: true };
  },
};
