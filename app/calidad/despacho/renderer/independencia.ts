// La independencia que cada persona confirma una vez al año.
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import type { FirmQuality } from '../comun/puente.ts';
import type { Independencia } from '../comun/registros.ts';
import { preguntarAqui } from './caja.ts';
import { alDia, mandar } from './marco.ts';
import { bloque, boton, botones, chips, etiquetado, fila, lista, plegado } from './piezas.ts';

const laPregunta = (anio: string) => ({
  pregunta: `¿Confirmas tu independencia de ${anio}?`,
  boton: 'Confirmarla',
  texto:
    'Queda a tu nombre, con la fecha de la nube, en el registro del despacho. Si algo pudiera amenazarla, anótalo antes abajo, en las amenazas.',
});

const loQueDice = (texto: string) => etiquetado('Lo que confirmas', `“${texto}”`);

function laMia({ anio, texto, mia }: Independencia): HTMLElement {
  const caja = nodo('div', 'fila-lista calidad-mia');
  if (mia) return con(caja, nodo('p', 'nota', `Confirmaste la tuya el ${diaEnLetra(mia)}.`));
  const dice = loQueDice(texto);
  function confirmar(): void {
    let este = anio;
    const panel = preguntarAqui(caja, laPregunta(este), async () => {
      const leido = este;
      try {
        await mandar({ tipo: 'independencia', anio: leido }, 'independencia');
      } finally {
        // Con la pregunta abierta pudo empezar otro año: desde ahí pregunta por ése.
        const hoy = alDia().independencia;
        este = hoy.anio;
        if (este !== leido) {
          dice.replaceChildren(...loQueDice(hoy.texto).childNodes);
          panel?.decirOtra?.(laPregunta(este));
        }
      }
    });
  }
  return con(caja, dice, botones(boton('Confirmarla', confirmar, 1)));
}

const filaDePersona = ({ id, nombre, yo, fecha }: Independencia['personas'][number]) =>
  fila(id, yo ? `${nombre} (tú)` : nombre, [
    fecha
      ? { texto: `Confirmó el ${diaEnLetra(fecha)}`, tono: 'ok' }
      : { texto: 'Por confirmar', tono: 'espera' },
  ]);

export function bloqueIndependencia({ independencia }: FirmQuality): HTMLElement {
  const { anio, personas } = independencia;
  const ya = personas.filter(({ fecha }) => fecha).length;
  const van = `${ya} de ${personas.length}`;
  return bloque(
    'independencia',
    `La independencia de ${anio}`,
    'Cada año, cada persona del despacho confirma por escrito, desde su propia cuenta, que cumple con la independencia (NIGC 1, párrafo 34, inciso b).',
    chips({ texto: `${van} confirmaron`, tono: ya === personas.length ? 'ok' : 'espera' }),
    laMia(independencia),
    plegado('independencia:gente', `Quién ya confirmó · ${van}`, [
      lista(personas.map(filaDePersona)),
    ]),
    ...(independencia.anteriores ?? []).map(({ anio: suyo, personas: confirmaron }) =>
      plegado(`independencia:${suyo}`, `Quién confirmó la de ${suyo} · ${confirmaron.length}`, [
        lista(confirmaron.map(una => filaDePersona({ ...una, yo: false }))),
      ]),
    ),
  );
}
