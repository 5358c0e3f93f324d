// Las fechas de una auditoría inventada, lo que se le pide a su cliente y lo que contestó.

import { ejemploDelEquipo } from '../app/agenda/fechas/comun/ejemplo_equipo.ts';
import { paraVer as delCalendario } from '../app/agenda/fechas/comun/ver.ts';
import type { VisorRecord } from '../app/cimientos/panel/comun/registro.ts';
import { paraVer as delCliente } from '../app/dudas/cliente/comun/ver.ts';
import { EMPRESA } from './ejemplos.ts';

const cosa = (area: string, pide: string) => ({ area, pide });
const PIDE = [
  cosa('Bancos', 'El estado de cuenta de BBVA de enero, terminación 4521'),
  cosa('Bancos', 'La confirmación del banco, firmada'),
  cosa('Activo fijo', 'El certificado de libertad de gravamen de Guanajuato y Querétaro'),
];

/** El correo de la semana que pide esas cosas, cada una en su área. */
export function correoQuePide(cosas: readonly ReturnType<typeof cosa>[]) {
  const grupos = [...new Set(cosas.map(({ area }) => area))].map(area => {
    const suyas = cosas.filter(una => una.area === area).map(({ pide }) => pide);
    const markdown = suyas.map(pide => `- ${pide}.`).join('\n');
    return { area, markdown, cosas: suyas.map(texto => ({ texto })) };
  });
  return delCliente({
    correo: {
      total: cosas.length,
      vencidas: 1,
      grupos,
      asunto: `Lo que nos falta para la auditoría 2026 de ${EMPRESA}`,
      whatsapp: `Hola. Para la auditoría 2026 de ${EMPRESA}, esto es lo que todavía nos falta:\n${cosas.map(({ pide }) => `• ${pide}`).join('\n')}`,
      markdown: `Hola:

Para avanzar con la auditoría del ejercicio 2026 de ${EMPRESA} nos falta lo siguiente.

${grupos.map(({ area, markdown }) => `## ${area}\n\n${markdown}`).join('\n\n')}

Pueden contestar este correo con los archivos.

Si algo ya nos lo enviaron, avísennos dónde quedó para no pedirlo dos veces.

Gracias.`,
    },
    solicitudes: { total: cosas.length, faltan: cosas.length, markdown: grupos[0]?.markdown ?? '' },
  });
}

const RIESGO = {
  clave: 'riesgo_visita',
  titulo: 'Lo que pone en riesgo la visita',
  para: 'encargado',
  estado: 'proxima',
  cuando: 'en 5 días',
  fecha: '2026-10-16',
  texto:
    '1 cosa sin respuesta pone en riesgo la visita preliminar, el 16 de octubre de 2026: La confirmación del banco, firmada (del cliente, era para el 5 de octubre de 2026).',
  de_cliente: true,
};

/** El titular no ha dicho cómo se llama. */
const EQUIPO = ejemploDelEquipo();
const personas = EQUIPO.personas.map(una =>
  una.id === 'titular' ? { ...una, nombre: 'el titular' } : una,
);

export const DEL_CLIENTE: Pick<
  VisorRecord,
  'fechas' | 'pedidoAlCliente' | 'respuestas' | 'respuestasGasto' | 'pedirEquipo'
> = {
  fechas: delCalendario({
    calendario: [
      RIESGO,
      {
        clave: 'independencia',
        titulo: 'La independencia del equipo',
        estado: 'falta',
        texto:
          'Falta 1 de 4: Ana Solís. Cada quien confirma la suya una vez al año, y cuenta en todas sus auditorías. Hay una amenaza con esta empresa sin decidir: Luis Mora. Mientras, el informe no se fecha.',
        equipo: { ...EQUIPO, personas },
        fundamento: 'NIA 220 (Revisada), párrafo 21',
      },
      {
        clave: 'informe',
        titulo: 'El informe',
        estado: 'lejana',
        texto: 'Es la fecha comprometida con el cliente.',
        fecha: '2027-03-31',
        cuando: 'en 171 días',
      },
      {
        clave: 'carta',
        titulo: 'La carta de encargo',
        estado: 'hecho',
        texto: 'Se firmó el 1 de agosto de 2026.',
      },
    ],
    avisos: [RIESGO],
  }),
  pedidoAlCliente: correoQuePide(PIDE),
  respuestasGasto: null,
  respuestas: {
    cliente: {
      puntos: PIDE.length,
      abierta: {
        id: 'R2',
        de: 'cliente',
        estado: 'leida',
        pegada: { fecha: '2026-10-09T18:00:00.000Z', quien: 'Ana López' },
        texto: 'Va el estado de cuenta. La confirmación la firma el banco el lunes.',
        resumen: 'Llegó el estado de cuenta; la confirmación sigue pendiente.',
        filas: [
          {
            id: 'S1',
            estado: 'resuelto',
            ...PIDE[0]!,
            dice: 'Va el estado de cuenta.',
            archivo: 'Estado de cuenta 4521 enero.pdf',
          },
          {
            id: 'S2',
            estado: 'falta',
            ...PIDE[1]!,
            para: '2026-10-05',
            dice: 'La confirmación la firma el banco el lunes.',
          },
          { id: 'S3', estado: 'falta', ...PIDE[2]! },
        ],
        cuentas: { resueltos: 1, faltan: 2, cambian: 0, pendientes: 0, no_mencionan: 1, nuevos: 0 },
      },
      antes: [],
    },
    equipo: { puntos: 1, abierta: null, antes: [] },
  },
  pedirEquipo: {
    cosas: ['Suban la autorización del traspaso de agosto'],
    texto: 'Hola, equipo:\n\n- Suban la autorización del traspaso de agosto. (P4)\n\n¡Gracias!',
    mandado: null,
  },
};
