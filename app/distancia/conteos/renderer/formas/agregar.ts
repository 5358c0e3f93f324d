// Lo que se vio en el almacén y se busca en la lista del cliente.
import { camposDe } from '../../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { FALTA, valido } from '../../comun/revisar.ts';
import { tomaQuien } from '../piezas.ts';
import { campoCifra, campoCorto, campoFoto, campoNota } from './campos.ts';
import { botonDeForma, type EnLaHoja } from './en_su_lugar.ts';

const PARA_QUE = {
  etiqueta: 'Para qué',
  texto: 'Prueba que lo que existe esté en la lista del cliente (NIA 501, párrafo 4).',
};

export function agregarToma(hoja: EnLaHoja, lugar: HTMLElement): HTMLButtonElement | null {
  const donde = { lugar, clave: 'nuevo', rotulo: 'Agregar lo que viste' };
  return botonDeForma(hoja, donde, () => {
    const que = campoCorto('Qué es', 'Por ejemplo, tarima con cajas sin etiqueta', 160);
    const sitio = campoCorto('Dónde está', 'Pasillo, anaquel o lugar', 120);
    const codigo = campoCorto('Su código, si lo trae', 'Opcional', 40);
    const unidad = campoCorto('Su unidad', 'pza, caja, kg…', 20);
    const cuanto = campoCifra('Lo que contaste', 'Por ejemplo, 3');
    const nota = campoNota('Si está en la lista del cliente y con qué cantidad');
    const foto = campoFoto(hoja, 'nuevo');
    const campos = [que, sitio, codigo, unidad, cuanto, nota];
    return {
      contenido: [...campos.map(({ caja }) => caja), foto.caja],
      campos: camposDe(...campos.map(({ campo }) => campo)),
      primero: que.campo,
      guardar: 'Agregar',
      falta: () => [
        [!que.campo.value.trim(), FALTA.descripcion, que.campo],
        [valido.cantidad(cuanto.campo.value) === null, FALTA.contado, cuanto.campo],
      ],
      pregunta: () => ({
        pregunta: '¿Agregar lo que viste?',
        boton: 'Agregarlo',
        texto: `Se anota “${que.campo.value.trim() || 'lo que escribiste'}” como visto en el almacén, con lo que contaste, tu nombre y la hora.`,
        renglones: [PARA_QUE],
      }),
      mandar: vez =>
        varemo.tomaAgregar(
          {
            id: hoja.id,
            vez,
            descripcion: que.campo.value,
            ubicacion: sitio.campo.value,
            codigo: codigo.campo.value,
            unidad: unidad.campo.value,
            contado: cuanto.campo.value,
            nota: nota.campo.value,
            foto: foto.nombre(),
            quien: tomaQuien(),
          },
          hoja.trabajo,
        ),
      alAcabar: foto.soltar,
    };
  });
}
