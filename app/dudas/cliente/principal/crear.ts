// Lo que se anota de lo pedido al cliente. La aplicación nunca le escribe: la persona copia y manda.

import { comoSeLee } from '../../../asistente/chat/comun/bloques.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import {
  deQuien,
  type EnEsta,
  ES_OTRA,
  enUnRenglon,
} from '../../../cimientos/panel/principal/en_esta.ts';
import { enWord, type Guardar } from '../../../cimientos/panel/principal/guardar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { cliente } from '../comun/puente.ts';
import { comoQueda } from '../comun/ver.ts';

const LARGO_DE_LA_LIGA = 2000;
const NO_EN_WORD = 'No se pudo armar el Word.';
const SIN_LIGA = 'Pega la liga donde el cliente sube sus cosas.';

interface Piezas {
  enEsta: EnEsta;
  guardar: Guardar;
  visor: (de: string) => Promise<VisorRecord | null>;
}

export function crearCliente({ enEsta, guardar, visor }: Piezas): Respuestas<typeof cliente> {
  const anotar = async (pedido: unknown, args: readonly string[]) => {
    const { dicho, error } = await enEsta(pedido, 'solicitudes.py', [...args, ...deQuien(pedido)]);
    return error === undefined ? { ok: true as const, correo: comoQueda(dicho) } : { error };
  };
  return {
    correoCopiado: pedido => anotar(pedido, ['copiado', '--cosas', textos(pedido?.cosas).join()]),
    correoMandado: pedido => anotar(pedido, ['mandado']),
    async solicitudesEnWord(pedido) {
      const { dicho: _, ...hecho } = await guardar(pedido, {
        titulo: 'Guardar en Word',
        nombre: enWord('Lo que se le pide al cliente'),
        programa: 'solicitudes.py',
        args: ruta => ['lista', '--docx', ruta],
        noSePudo: NO_EN_WORD,
      });
      return hecho;
    },
    async clienteEnWord(pedido) {
      const suyo = await visor(pedido.trabajo);
      if (!suyo) return { error: ES_OTRA };
      const markdown = suyo.cliente?.markdown;
      if (!markdown) return { error: 'Todavía no hay nada que pedirle al cliente.' };
      const { dicho: _, ...hecho } = await guardar(pedido, {
        titulo: 'Guardar en Word',
        // Le llega al cliente, y el mismo día puede haber la de otro, o la de su otro año.
        nombre: enWord(
          `Lo que necesitamos${suyo.empresa ? ` de ${suyo.empresa}, ${suyo.ejercicio}` : ''}`,
        ),
        programa: 'nota_word.py',
        args: ruta => ['--desde', '-', '--docx', ruta],
        // Igual que la que se copia.
        entrada: comoSeLee(markdown),
        noSePudo: NO_EN_WORD,
      });
      return hecho;
    },
    async revisarLiga(pedido) {
      const url = enUnRenglon(pedido?.url, LARGO_DE_LA_LIGA);
      if (!url) return { error: SIN_LIGA };
      const args = ['liga', '--url', url, '--revisar'];
      const { dicho, error } = await enEsta(pedido, 'solicitudes.py', args);
      return error === undefined
        ? { ok: true, url: String(dicho.url), sitio: String(dicho.sitio) }
        : { error };
    },
    guardarLiga(pedido) {
      const url = enUnRenglon(pedido?.url, LARGO_DE_LA_LIGA);
      return anotar(pedido, ['liga', ...(url ? ['--url', url] : ['--quitar'])]);
    },
  };
}
