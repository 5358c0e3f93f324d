// Cuánto tardan las reglas de texto en lo que la página pinta.
import { performance } from 'node:perf_hooks';
import { ver } from '../../app/cimientos/texto/comun/comillas.ts';
import { etiquetaPintada } from '../../app/cimientos/texto/comun/etiquetas.ts';
import { listaLarga, partir } from '../../app/cimientos/texto/comun/parrafos.ts';
import type { Medida } from '../medida.ts';

const FRASES = [
  'Falta la balanza de comprobación del ejercicio y su conciliación con los auxiliares.',
  'El saldo de clientes al cierre es de $3,482,910.55 y creció 12 % contra el año anterior.',
  'Fuente: estado de cuenta de BBVA, diciembre de 2025, hoja «Movimientos».',
  'La cédula «Bancos» cita la NIA 505 ¶7 y la NIA 330 (Revisada), párrafo 18.',
  'El encargado revisó el papel a las 9:31 p. m. y pidió dos cambios.',
  'Pedir al cliente: contratos de arrendamiento, pólizas de seguro y actas de asamblea.',
  'Se entrega en 5 días hábiles; después pasa con el socio.',
  'Listo para revisar.',
  'Las partidas en conciliación son menores a la importancia relativa de ejecución.',
  'El agente juez comparó el papel con lo aprobado en esfuerzo máximo.',
  'La confirmación del despacho jurídico sigue pendiente: llegó por correo, sin firma.',
  'Según el artículo 27, fracción III, de la LISR, el gasto se deduce si se paga con cheque.',
  'Se tomó una muestra de 25 facturas de las 1,204 del periodo; todas tienen su XML.',
  'Última corrida 20260714-101500-caja-y-bancos (14-jul, 10:15): sin diferencias.',
  'Esperan a la visita final: caja, bancos, clientes, inventarios, activo fijo y proveedores.',
  'Nota del encargado sobre la depreciación: las tasas no cambiaron en el año.',
  'El papel cruza con la balanza y con la declaración anual.',
  'El cliente entregó los contratos firmados y las actas de sus dos asambleas.',
  'No hubo cambios en las políticas contables ni en las personas que las aplican.',
  'Queda por comprobar el corte de ventas con las remisiones de enero.',
  'Pendiente',
  'Caja y bancos',
  'El socio todavía no firma la carta de planeación.',
  'Los auxiliares de proveedores cuadran con el mayor y con los pagos posteriores.',
  'La provisión de aguinaldo se calculó con los días que marca el contrato colectivo.',
  'Se pidió a la administración una explicación por escrito de la diferencia.',
  'El inventario físico se presenció en el almacén de Toluca con dos personas del despacho.',
  'No se encontraron partes relacionadas que no estuvieran en la lista del cliente.',
  'La carta de la dirección ya trae las manifestaciones que se pidieron.',
  'El banco contestó la confirmación y coincide con los libros.',
  'Este rubro no es material y se revisa con pruebas analíticas.',
  'La nómina de diciembre se pagó en enero, dentro del plazo de ley.',
];

/** Textos como los de una auditoría, de 20 a 400 caracteres y siempre los mismos. */
function textosDeAuditoria(cuantos: number): string[] {
  let semilla = 7;
  const azar = (tope: number) => {
    semilla = (semilla * 48271) % 2147483647;
    return semilla % tope;
  };
  return Array.from({ length: cuantos }, () => {
    const largo = 20 + azar(381);
    let texto = FRASES[azar(FRASES.length)]!;
    while (texto.length < largo) texto += ` ${FRASES[azar(FRASES.length)]}`;
    return texto.slice(0, largo);
  });
}

const LARGO = 10_000;
/** Textos que nadie escribe, pero que llegan: una regla mal hecha se atora en ellos. */
const DIFICILES = [
  'a',
  'A',
  '1',
  ' ',
  '\u202e\u200f',
  '«',
  '1 %',
  'a, ',
  'Nota: ',
  'el agente ',
].map(trozo => trozo.repeat(LARGO / trozo.length));

/** Todo lo que pasa con un texto al pintarse. */
function pintar(texto: string): void {
  const visto = ver(texto);
  etiquetaPintada(visto);
  listaLarga(visto);
  partir(visto);
}

/** Los milisegundos de la vuelta más rápida: lo que tarda de más una vuelta es de la compu. */
function tardanza(hacer: () => void): number {
  const tiempos = Array.from({ length: 15 }, () => {
    const inicio = performance.now();
    hacer();
    return performance.now() - inicio;
  });
  return Math.min(...tiempos);
}

export async function medir(): Promise<Medida[]> {
  const textos = textosDeAuditoria(2000);
  const todos = tardanza(() => textos.forEach(pintar));
  const cambiado = Math.max(...DIFICILES.map(texto => tardanza(() => ver(texto))));
  return [
    { nombre: 'Reglas de texto en 2,000 textos', valor: todos, limite: 16, unidad: 'ms' },
    { nombre: 'Reglas de texto en uno que cambió', valor: cambiado, limite: 1, unidad: 'ms' },
  ];
}
