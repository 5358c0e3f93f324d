// «Hacer un arqueo»: qué caja es y su saldo en libros.
import { nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { FALTA, valido } from '../../comun/revisar.ts';
import { tomaQuien } from '../piezas.ts';
import { campoCifra, campoCorto } from './campos.ts';
import { campoFecha, formaNueva, type PorArmar } from './nueva.ts';

const NOTA =
  'Se cuenta lo que hay en la caja y se compara contra su saldo en libros (NIA 500: la inspección física).';

export function pintarNuevoArqueo(cuerpo: HTMLElement, hoja: PorArmar): void {
  const caja = campoCorto('Qué caja es', 'Por ejemplo, Caja chica de oficina', 80);
  const saldo = campoCifra('Su saldo en libros', 'Por ejemplo, $5,000.00');
  const fecha = campoFecha('La fecha del arqueo');
  const titulo = () => caja.campo.value.trim();
  formaNueva(cuerpo, hoja, {
    clave: 'arqueo',
    contenido: [nodo('p', 'nota', NOTA), caja.caja, saldo.caja, fecha.caja],
    campos: [caja.campo, saldo.campo],
    fecha,
    armar: 'Armar el arqueo',
    falta: () => [
      [!titulo(), FALTA.caja, caja.campo],
      [valido.importe(saldo.campo.value) === null, FALTA.saldo, saldo.campo],
    ],
    pregunta: () => ({
      pregunta: '¿Armar el arqueo?',
      boton: 'Armarlo',
      texto: `Queda “${titulo() || 'la caja'}” por contar en esta auditoría: billetes y monedas, vales y comprobantes, contra su saldo en libros. En el celular no se ve el saldo.`,
      renglones: [
        { etiqueta: 'Gasta', texto: 'No gasta de tu límite de Claude.' },
        { etiqueta: 'Vuelta atrás', texto: 'Se puede quitar después.' },
      ],
    }),
    mandar: vez =>
      varemo.tomaArqueo(
        {
          titulo: caja.campo.value,
          saldo: saldo.campo.value,
          fecha: fecha.campo.value,
          quien: tomaQuien(),
          vez,
        },
        hoja.trabajo,
      ),
  });
}
