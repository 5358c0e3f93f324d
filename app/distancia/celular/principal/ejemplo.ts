// Los celulares de un despacho inventado, mientras la aplicación se fotografía.
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { qrSvg } from '../comun/codigo.ts';
import { type PhonePairing, paraLaLista } from '../comun/lista.ts';
import type { celular } from '../comun/puente.ts';
import { ID } from './crear.ts';

const DIA = 86_400_000;
const LE_QUEDA = 581_000;
const id = (letra: string) => `cel_${letra.repeat(32)}`;

export function losDeEjemplo(ahora = Date.now()): Required<Omit<PhonePairing, 'error'>> {
  const hace = (dias: number) => new Date(ahora - dias * DIA).toISOString();
  return {
    todos: true,
    epoca: 1,
    celulares: [
      { id: id('a'), aparato: 'iPhone', alta: hace(12), ultimo: hace(0), mio: true },
      {
        id: id('b'),
        aparato: 'Android',
        alta: hace(40),
        ultimo: hace(20),
        mio: true,
        quitado: { fecha: hace(19), razon: 'persona' },
      },
      {
        id: id('c'),
        nombre: 'Julián Ortega',
        aparato: 'iPhone',
        alta: hace(5),
        ultimo: hace(1),
      },
    ],
  };
}

/** Lo que una escena puede cambiar. */
export const foto = { celulares: null as ReturnType<typeof losDeEjemplo> | null };

const suyos = () => {
  foto.celulares ??= losDeEjemplo();
  return foto.celulares;
};

export const crearEjemplo = ({ programa }: Pick<Base, 'programa'>): Respuestas<typeof celular> => ({
  async emparejarCelular() {
    const { salida } = await programa('celular.py', ['ejemplo', '--json']);
    const vence = new Date(Date.now() + LE_QUEDA).toISOString();
    const { qr } = (ultimoJson(salida) ?? {}) as { qr?: unknown };
    const direccion = 'nube.varemo.ejemplo/celular';
    return { qr: qrSvg(qr), vence, copiar: null, direccion, ejemplo: true };
  },
  celulares: () => paraLaLista(suyos()),
  quitarCelular(cual) {
    if (!ID.test(cual)) return { error: 'No encontré ese celular.' };
    const suyo = suyos().celulares.find(uno => uno.id === cual);
    if (suyo) suyo.quitado = { fecha: new Date().toISOString(), razon: 'persona' };
    return { ok: true };
  },
  cambiarLlave() {
    const entraban = suyos().celulares.filter(({ quitado }) => !quitado);
    for (const uno of entraban)
      uno.quitado = { fecha: new Date().toISOString(), razon: 'cambio_llave' };
    suyos().epoca = 2;
    return { ok: true, epoca: 2, quitados: entraban.length };
  },
});
