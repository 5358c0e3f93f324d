// Lo que se contó de un renglón.
import { camposDe } from '../../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import type { RenglonPorContar } from '../../comun/pintado.ts';
import { FALTA, valido } from '../../comun/revisar.ts';
import { tomaQuien } from '../piezas.ts';
import { campoCifra, campoFoto, campoNota } from './campos.ts';
import { botonDeForma, type EnLaHoja } from './en_su_lugar.ts';

const VUELTA = {
  etiqueta: 'Vuelta atrás',
  texto: 'Si lo cuentas otra vez, lo nuevo manda y lo de antes queda en su historial.',
};

export function contarToma(
  hoja: EnLaHoja,
  { n, titulo, unidad }: RenglonPorContar,
  lugar: HTMLElement,
  rotulo: string,
): HTMLButtonElement | null {
  const clave = `r${n}`;
  return botonDeForma(hoja, { lugar, clave, rotulo }, () => {
    const cuanto = campoCifra(
      `Lo que contaste${unidad && ` (en ${unidad})`}`,
      'Por ejemplo, 1,190',
    );
    const nota = campoNota('Lo que viste: dañado, sin etiqueta, en otro lugar…');
    const foto = campoFoto(hoja, clave);
    const contado = () => cuanto.campo.value.trim();
    return {
      contenido: [cuanto.caja, nota.caja, foto.caja],
      campos: camposDe(cuanto.campo, nota.campo),
      primero: cuanto.campo,
      guardar: 'Guardar',
      falta: () => [[valido.cantidad(contado()) === null, FALTA.contado, cuanto.campo]],
      pregunta: () => ({
        pregunta: '¿Guardar lo contado?',
        boton: 'Guardarlo',
        texto: `Se anota ${contado() ? [contado(), unidad].join(' ').trim() : 'lo que escribiste'} en “${titulo}”, con tu nombre y la hora.`,
        renglones: [VUELTA],
      }),
      mandar: () =>
        varemo.tomaContar(
          {
            id: hoja.id,
            renglon: n,
            contado: contado(),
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
