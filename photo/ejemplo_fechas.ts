// Las fechas de una auditoría inventada a mediados de octubre y lo que se le pide a su cliente, como los contesta el calendario.
import { paraVer as delCalendario } from '../app/agenda/fechas/comun/ver.ts';
import { paraVer as delCliente } from '../app/dudas/cliente/comun/ver.ts';
import { EMPRESA } from './ejemplos.ts';

/**
 * Every `cuando` is fixed text counted from 15 October 2026: the 19th is in 4 days, 1 August was
 * 75 days ago and 20 February 2027 is 128 days ahead. Nothing recalculates them, so moving a
 * `fecha` means redoing its `cuando` and any date inside `texto`. Some dates also depend on
 * others: the file closes 60 days after the report, from 31 March to 30 May, and the statements go
 * out 15 days before 30 April. The `carta` key is looked up by ejemplo_espera.ts, which builds its
 * unsigned letter from that entry.
 */
export const CALENDARIO = [
  {
    clave: 'riesgo_visita',
    titulo: 'Lo que pone en riesgo la visita',
    texto:
      '2 cosas sin respuesta ponen en riesgo la visita preliminar, el 19 de octubre de 2026: Las balanzas de enero a septiembre de 2026 (del cliente, era para el 12 de octubre de 2026), y el auxiliar de clientes al 30 de septiembre de 2026 (del cliente, era para el 12 de octubre de 2026).',
    estado: 'proxima',
    fecha: '2026-10-19',
    cuando: 'en 4 días',
    para: 'encargado',
    nota: 'Para el encargado, que dirige la visita.',
    de_cliente: true,
  },
  {
    clave: 'independencia',
    titulo: 'La independencia del equipo',
    texto: 'Falta anotar que todo el equipo la confirmó.',
    estado: 'falta',
    fundamento: 'NIA 220 (Revisada), párrafo 21',
  },
  {
    clave: 'visita_preliminar',
    titulo: 'La visita preliminar',
    texto: 'Cubre de enero a septiembre de 2026.',
    estado: 'proxima',
    fecha: '2026-10-19',
    cuando: 'en 4 días',
  },
  {
    clave: 'visita_final',
    titulo: 'La visita final',
    texto: 'Cubre de octubre a diciembre de 2026.',
    estado: 'lejana',
    fecha: '2027-02-20',
    cuando: 'en 128 días',
  },
  {
    clave: 'informe',
    titulo: 'El informe',
    texto: 'Es la fecha comprometida con el cliente.',
    estado: 'lejana',
    fecha: '2027-03-31',
    cuando: 'en 167 días',
  },
  {
    clave: 'asamblea',
    titulo: 'Los estados financieros, para la asamblea',
    texto:
      'La asamblea es a más tardar el 30 de abril de 2027, y los accionistas los reciben 15 días antes.',
    estado: 'lejana',
    fecha: '2027-04-15',
    cuando: 'en 182 días',
    fundamento: 'LGSM, artículos 173 y 181',
  },
  {
    clave: 'dictamen',
    titulo: 'El dictamen fiscal',
    texto: 'Se presenta al SAT.',
    estado: 'lejana',
    fecha: '2027-07-15',
    cuando: 'en 273 días',
    fundamento: 'CFF, artículo 32-A',
  },
  {
    clave: 'legajo',
    titulo: 'Cerrar el legajo',
    texto: 'A más tardar el 30 de mayo de 2027, 60 días después de la fecha del informe.',
    estado: 'estimado',
    fecha: '2027-05-30',
    cuando: 'en 227 días',
    fundamento: 'NIA 230, párrafo A21',
  },
  {
    clave: 'carta',
    titulo: 'La carta de encargo',
    texto: 'Se firmó el 1 de agosto de 2026.',
    estado: 'hecho',
    fecha: '2026-08-01',
    cuando: 'hace 75 días',
    fundamento: 'NIA 210, párrafo 10',
  },
];

/**
 * Its four bullets are the `total: 4` of PEDIDO, and the two that say `era para el 12 de octubre`
 * are its `vencidas: 2`. The line breaks and the lack of indentation are part of the text, so
 * indenting the lines would change the letter.
 */
const CARTA = `Hola:

Para avanzar con la auditoría del ejercicio 2026 de ${EMPRESA} nos falta lo siguiente. Lo necesitamos a más tardar el 19 de octubre de 2026.

## Contabilidad

- Las balanzas de enero a septiembre de 2026 (era para el 12 de octubre de 2026; lo necesitamos para nuestra visita).
- El auxiliar de clientes al 30 de septiembre de 2026 (era para el 12 de octubre de 2026; lo necesitamos para nuestra visita).

## Jurídico

- Las actas de asamblea del año.

## Tesorería

- Los contratos de crédito vigentes.

Pueden contestar este correo con los archivos.

Si algo ya nos lo enviaron, avísennos dónde quedó para no pedirlo dos veces.

Gracias.`;

/**
 * Six requests across the two visits, five of them pending because the September statements are
 * marked as received; those are the `total: 6` and `faltan: 5` in PEDIDO. It holds more than
 * CARTA, which leaves out what was received and what belongs to the final visit.
 */
const LISTA = `## La visita preliminar

- **Contabilidad.** Las balanzas de enero a septiembre de 2026 (era para el 12 de octubre de 2026).
- **Contabilidad.** El auxiliar de clientes al 30 de septiembre de 2026 (era para el 12 de octubre de 2026).
- **Jurídico.** Las actas de asamblea del año (para el 30 de octubre de 2026).
- **Tesorería.** Los contratos de crédito vigentes (para el 30 de octubre de 2026).
- **Tesorería.** Los estados de cuenta de septiembre. Recibido el 9 de octubre de 2026: Estados de cuenta septiembre.pdf.

## La visita final

- **Tesorería.** Los estados de cuenta de octubre a diciembre (para el 15 de enero de 2027).`;

/**
 * The notices are picked by state rather than written again: only `riesgo_visita` and
 * `visita_preliminar` are `proxima`, so those two pass. An entry whose state changes enters or
 * leaves the notices by itself.
 */
export const FECHAS = delCalendario({
  calendario: CALENDARIO,
  avisos: CALENDARIO.filter(({ estado }) => estado === 'proxima'),
  legajo: {},
})!;

/**
 * Each loose text becomes an object with `texto`. The markdown is the full letter in every group,
 * not just the section for its area.
 */
const grupo = (area: string, ...cosas: string[]) => ({
  area,
  cosas: cosas.map(texto => ({ texto })),
  markdown: CARTA,
});

/**
 * The totals are written by hand, not counted from the groups, so adding a request means updating
 * `total`, the group, CARTA and LISTA. Today the groups hold 2 + 1 + 1 = 4 things, the same as
 * `correo.total`.
 */
export const PEDIDO = delCliente({
  correo: {
    total: 4,
    vencidas: 2,
    markdown: CARTA,
    asunto: `Lo que nos falta para la auditoría 2026 de ${EMPRESA}`,
    whatsapp: CARTA,
    grupos: [
      grupo(
        'Contabilidad',
        'Las balanzas de enero a septiembre de 2026',
        'El auxiliar de clientes al 30 de septiembre de 2026',
      ),
      grupo('Jurídico', 'Las actas de asamblea del año'),
      grupo('Tesorería', 'Los contratos de crédito vigentes'),
    ],
  },
  solicitudes: { total: 6, faltan: 5, markdown: LISTA },
})!;
