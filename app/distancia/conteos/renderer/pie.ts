// Al pie de la hoja: quitar el conteo, y los archivos que salen de él.

import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { alDecirQueSi } from '../../../cimientos/panel/renderer/en_esta.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { type Mensaje, mensajeDeForma } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { CountSheet } from '../comun/pintado.ts';
import { tomaQuien } from './piezas.ts';

const QUITARLA =
  'Se quita de esta auditoría con lo contado y deja de salir en tu celular; sus fotos se quedan en la carpeta de la auditoría. No cambia nada del cliente. No tiene vuelta atrás: para contar otra vez, se arma de nuevo.';

type Guardada = ReturnType<typeof varemo.tomaMemorandum>;

const NO_SE_ARMO = { error: 'No se pudo armar; intenta otra vez.' };

/** Lo que se está armando, y el pie que lo dice: quien cierra la hoja y vuelve lo sigue viendo, y no lo pide otra vez. */
const armando = new Map<string, { dice: Mensaje; yaContesto: () => void }>();

export function pieDeLaToma(
  { id, tipo, titulo, arqueo }: CountSheet,
  trabajo: Trabajo,
  alQuitar: () => unknown,
): HTMLElement {
  const pie = nodo('div', 'toma-pie');
  const botones = nodo('div', 'hoja-acciones');
  const mensaje = mensajeDeForma();

  const quitar = boton('boton-vidrio peligro', 'Quitarla', () => {
    const q = { pregunta: `¿Quitar “${titulo}”?`, texto: QUITARLA, boton: 'Quitarla' };
    const alSi = async () => {
      await alDecirQueSi(varemo.tomaQuitar({ id, quien: tomaQuien() }, trabajo));
      alQuitar();
    };
    preguntaEn(pie, q, alSi, { reemplaza: botones, peligro: true });
  });

  const guardar = (clase: string, rotulo: string, armar: () => Guardada) => {
    const llave = [trabajo, id, rotulo].join('|');
    const seArma = () => {
      armando.set(llave, { dice: mensaje, yaContesto: enEspera(suyo) });
      mensaje.decir('Armándolo…');
    };
    const suyo = boton(clase, rotulo, async () => {
      const siYaSeFue = paraDecirDespues();
      seArma();
      const dicho = await armar().catch(() => NO_SE_ARMO);
      const { dice, yaContesto } = armando.get(llave)!;
      armando.delete(llave);
      yaContesto();
      if (!('error' in dicho)) dice.decir('nombre' in dicho ? `Guardado: “${dicho.nombre}”.` : '');
      else if (dice.renglon.checkVisibility()) dice.decir(dicho.error, true);
      else siYaSeFue(`El archivo de “${titulo}” no se guardó. ${dicho.error}`);
    });
    if (armando.has(llave)) seArma();
    return suyo;
  };

  const esArqueo = tipo === 'arqueo';
  con(
    botones,
    !yaCerrada() && quitar,
    !esArqueo &&
      guardar('boton-vidrio', 'Guardar la hoja para contar', () =>
        varemo.tomaHoja({ id, contado: false }, trabajo),
      ),
    guardar(
      'boton-vidrio',
      esArqueo ? 'Guardar el arqueo en Excel' : 'Guardar lo contado en Excel',
      () => varemo.tomaHoja({ id, contado: true }, trabajo),
    ),
    // De una caja sin contar, lo que sigue es contarla.
    guardar(
      arqueo && !arqueo.contado ? 'boton-vidrio' : 'boton-acento',
      'Armar el memorándum',
      () => varemo.tomaMemorandum(id, trabajo),
    ),
  );
  return con(pie, botones, mensaje.renglon);
}
