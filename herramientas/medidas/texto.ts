// Cuánto tardan las reglas de texto en lo que la página pinta.
import { performance } from 'node:perf_hooks';
import { ver } from '../../app/comun/texto/comillas.ts';
import { etiquetaPintada } from '../../app/comun/texto/etiquetas.ts';
import { listaLarga, partir } from '../../app/comun/texto/parrafos.ts';

export interface Medida {
  nombre: string;
  valor: number;
  limite: number;
  unidad: string;
}

const FRASES = [
  'Falta la balanza de comprobación del ejercicio y su conciliación con los auxiliares.',
  'El saldo de clientes al cierre es de $3,482,910.55 y creció 12 % contra el año anterior.',
  'Fuente: estado de cuenta de BBVA, diciembre de 2025, hoja «Movimientos».',
  'La cédula «Bancos» cita la NIA 505 ¶7 y la NIA 330 (Revisada), párrafo 18.',
  'El encargado revisó el papel a las 9:31 p. m. y pidió dos cambios.',
  'Pedir al cliente: contratos de arrendamiento, pólizas de seguro y actas de asamblea.',
  'Se entrega en 5 días hábiles; después pasa con el socio.',
  'Listo para revisar.',
  'Inventarios',
  'Las partidas en conciliación son menores a la importancia relativa de ejecución.',
  'El agente juez comparó el papel con lo aprobado en esfuerzo máximo.',
  'La confirmación del despacho jurídico sigue pendiente: llegó por correo, sin firma.',
  'Según el artículo 27, fracción III, de la LISR, el gasto es deducible si se paga con cheque.',
  'Se tomó una muestra de 25 facturas de las 1,204 del periodo; todas tienen su XML.',
  'Última corrida 20260714-101500-caja-y-bancos (14-jul, 10:15): sin diferencias.',
  'Esperan a la visita final: caja, bancos, clientes, inventarios, activo fijo y proveedores.',
  'Nota del encargado sobre la depreciación: las tasas no cambiaron en el año.',
  'El papel cruza con la balanza y con la declaración anual.',
];

/** Textos como los de una auditoría, de 20 a 400 caracteres y siempre los mismos. */
function textos(cuantos: number): string[] {
  let semilla = 7;
  const azar = (tope: number) => {
    semilla = (semilla * 48271) % 2147483647;
    return semilla % tope;
  };
  return Array.from({ length: cuantos }, (_, i) => {
    const largo = 20 + azar(380);
    let texto = `${i + 1}. ${FRASES[azar(FRASES.length)]}`;
    if (i % 2) texto = texto.slice(texto.indexOf(' ') + 1);
    while (texto.length < largo) texto += ` ${FRASES[azar(FRASES.length)]}`;
    return texto.slice(0, 400);
  });
}

function pintar(texto: string): number {
  const visto = ver(texto);
  return partir(visto).length + (etiquetaPintada(visto) ? 1 : 0) + (listaLarga(visto) ? 1 : 0);
}

function milisegundos(hacer: () => void): number {
  const inicio = performance.now();
  hacer();
  return performance.now() - inicio;
}

/** La mediana de varias vueltas. */
function mediana(vueltas: number, hacer: () => void): number {
  const tiempos = Array.from({ length: vueltas }, () => milisegundos(hacer));
  return tiempos.sort((a, b) => a - b)[vueltas >> 1]!;
}
