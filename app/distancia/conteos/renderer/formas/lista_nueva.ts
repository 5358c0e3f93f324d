// «Armar una lista para contar», con el inventario del cliente.
import { plural } from '../../../../cimientos/nube/comun/palabras.ts';
import { campoNumero, enteroEscrito } from '../../../../cimientos/piezas/renderer/campos/numero.ts';
import { ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { iconoArchivo } from '../../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { boton, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import type { Trabajo } from '../../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { tomaQuien } from '../piezas.ts';
import { campoCorto, conRotulo } from './campos.ts';
import type { Caso } from './falta.ts';
import { campoFecha, formaNueva, type PorArmar } from './nueva.ts';

const COMO = [
  'De la lista al almacén: los renglones de más valor y una parte al azar de los demás, para que cualquiera pueda salir. Del almacén a la lista: lo que escoja quien cuenta al verlo, para probar que lo que existe esté en la lista (NIA 501, párrafo 4).',
  'En el celular se cuenta a ciegas: sin la existencia en libros ni los costos. Lo que contó el cliente sólo se enseña si lo prendes aquí.',
];

/** El inventario que ya se eligió en cada auditoría; dónde está sólo lo sabe el proceso principal. */
const elegidos = new Map<Trabajo, string>();

function campoInventario(trabajo: Trabajo) {
  const nombre = nodo('p', 'nombre-carpeta tal-cual');
  const deDonde = nodo('p', 'nota chica');
  const elegir = boton('boton-vidrio', '', async () => {
    const dicho = await varemo.tomaElegirInventario(trabajo).catch(() => null);
    if (!dicho) return;
    elegidos.set(trabajo, dicho.nombre);
    pintar();
  });
  function pintar() {
    const elegido = elegidos.get(trabajo);
    ponerTexto(nombre, elegido ?? 'El inventario del cliente');
    ponerTexto(
      deDonde,
      elegido
        ? 'De la carpeta del cliente'
        : 'Todavía no lo eliges: su Excel, con la existencia y el costo de cada renglón.',
    );
    ponerTexto(elegir, elegido ? 'Elegir otro' : 'Elegir…');
  }
  pintar();
  const caja = nodo('div', 'llegada toma-archivo');
  caja.insertAdjacentHTML('beforeend', iconoArchivo('.xlsx'));
  return { caja: con(caja, con(nodo('div', 'llegada-texto'), nombre, deDonde), elegir), elegir };
}

function cuantos(rotulo: string, normal: number, max: number) {
  const caja = campoNumero({ lugar: String(normal), etiqueta: rotulo, valor: normal, max });
  const { campo } = caja;
  const valor = () => Number(enteroEscrito(campo.value)) || 0;
  const sobran = (): Caso => [valor() > max, `En “${rotulo}” caben hasta ${max}.`, campo];
  return { caja: conRotulo(rotulo, caja), campo, valor, sobran };
}

export function pintarArmarLista(cuerpo: HTMLElement, hoja: PorArmar): void {
  const { trabajo } = hoja;
  const inventario = campoInventario(trabajo);
  const almacen = campoCorto('El almacén', 'Por ejemplo, Almacén general', 80);
  const fecha = campoFecha('La fecha de la toma');
  const deValor = cuantos('De más valor', 10, 200);
  const alAzar = cuantos('Al azar, de los demás', 10, 200);
  const delPiso = cuantos('Del almacén a la lista', 5, 50);
  const ensenar = nodo('input');
  ensenar.type = 'checkbox';
  ensenar.setAttribute('role', 'switch');
  formaNueva(cuerpo, hoja, {
    clave: 'lista',
    contenido: [
      nodo('p', 'nota', 'Con el inventario del cliente, Varemo escoge qué contar, con su porqué.'),
      inventario.caja,
      almacen.caja,
      fecha.caja,
      con(nodo('div', 'toma-cuantos'), deValor.caja, alAzar.caja, delPiso.caja),
      con(nodo('label'), ensenar, 'Enseñar en el celular lo que contó el cliente'),
      comoFunciona(COMO),
    ],
    campos: [almacen.campo, deValor.campo, alAzar.campo, delPiso.campo, ensenar],
    fecha,
    armar: 'Armar la lista',
    falta: () => [
      [!elegidos.has(trabajo), 'Primero elige el inventario del cliente.', inventario.elegir],
      [!almacen.campo.value.trim(), 'Escribe el nombre del almacén.', almacen.campo],
      [
        deValor.valor() + alAzar.valor() === 0,
        'Escoge cuántos renglones contar: al menos uno.',
        deValor.campo,
      ],
      ...[deValor, alAzar, delPiso].map(uno => uno.sobran()),
    ],
    pregunta: () => ({
      pregunta: '¿Armar la lista para contar?',
      boton: 'Armarla',
      texto: `Varemo lee el inventario y escoge ${plural(deValor.valor(), 'renglón', 'renglones')} de más valor, los de existencia negativa (hasta 3, si hay) y ${alAzar.valor()} al azar, cada uno con su porqué; y pide ${plural(delPiso.valor(), 'que se escoja', 'que se escojan')} en el almacén. No cambia el Excel del cliente.`,
      renglones: [
        {
          etiqueta: 'Al celular',
          texto: ensenar.checked
            ? 'Va a ciegas salvo lo que contó el cliente, que sí se ve.'
            : 'Va a ciegas: sin existencia en libros, costos ni lo que contó el cliente.',
        },
        { etiqueta: 'Gasta', texto: 'No gasta de tu límite de Claude.' },
        { etiqueta: 'Vuelta atrás', texto: 'Se puede quitar después.' },
      ],
    }),
    async mandar(vez) {
      const dicho = await varemo.tomaEscoger(
        {
          titulo: almacen.campo.value,
          fecha: fecha.campo.value,
          valor: deValor.valor(),
          azar: alAzar.valor(),
          piso: delPiso.valor(),
          ensenarCliente: ensenar.checked,
          quien: tomaQuien(),
          vez,
        },
        trabajo,
      );
      if ('ok' in dicho) elegidos.delete(trabajo);
      return dicho;
    },
  });
}
