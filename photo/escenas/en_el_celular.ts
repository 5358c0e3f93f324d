// La página del celular, en uno de mentira: cada pantalla con su foto, sin nada que no quepa ni que el pulgar no atine.
import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { ultimoJson } from '../../app/cimientos/programas/principal/respuesta.ts';
import type { Lista } from '../../celular/copia/registros.ts';
import { registroDeEjemplo } from '../../celular/de_mentira/despacho.ts';
import { abrirCelular, servirSola } from '../../celular/de_mentira/navegador.ts';
import { crearDice, type Escena } from '../escena.ts';
import { CIELOS } from '../resumen.ts';

/** Lo que un iPhone se queda arriba, para su hora, y abajo, para su raya. */
const ORILLAS = `for (const [cual, cuanto] of [['--arriba', '59px'], ['--abajo', '34px']])
  document.documentElement.style.setProperty(cual, cuanto)`;

export const enElCelular: Escena = {
  nombre: 'en_el_celular',
  async tomar({ app: { prefijo, programa } }) {
    const revisa = crearDice('en_el_celular');
    const salida = carpetaPasajera();
    const hecho = await programa('vista.py', ['ejemplo', '--salida', salida, '--json']);
    const ejemplo = registroDeEjemplo(ultimoJson(hecho.salida) as unknown as Lista);
    const pagina = await servirSola();
    const recorrer = async (cielo: string, hora: number) => {
      const celular = await abrirCelular({ direccion: `${pagina.direccion}?ejemplo&hora=${hora}` });
      const foto = async (nombre: string) => {
        const estorba = await celular.loQueEstorba();
        revisa(estorba.length === 0, `${nombre}: cabe y se pica (${estorba.join(', ') || 'bien'})`);
        await writeFile(
          join(dirname(prefijo), `${cielo}-en-el-celular-${nombre}.png`),
          await celular.foto(),
        );
      };
      try {
        await celular.ver(ORILLAS);
        await celular.ver(`varemoEjemplo(${JSON.stringify({ ...ejemplo, cerrado: true })})`);
        await foto('cerrado');
        await celular.pica('#abrir');
        await celular.dice('#todas-lista', /Servicios Modelo/);
        await foto('todas');
        await celular.pica('#todas-lista .fila', 'Servicios Modelo');
        await celular.dice('#auditoria-cuerpo', /Para revisar/);
        await foto('espera');
        for (const pestana of ['avance', 'fechas']) {
          await celular.pica(`[data-pestana="${pestana}"]`);
          await foto(pestana);
        }
        await celular.pica('[data-pestana="espera"]');
        await celular.pica('#auditoria-cuerpo button', 'Ver en PDF');
        await celular.pica('.pregunta-antes button', 'Pedirlo');
        await celular.dice('#papel-estado', /2 páginas/);
        await foto('papel');
        await celular.pica('#papel-acciones button', 'Aprobar');
        await celular.pica('#decidir-si');
        await celular.dice('#decidir-mensaje', /contra su fuente/);
        await foto('aprobar');
        await celular.pica('#pestanas button', 'Decisiones');
        await celular.dice('#decisiones-lista', /Por confirmar/);
        await foto('decisiones');
        await celular.pica('#pestanas button', 'Celular');
        await foto('este');
      } finally {
        await celular.cerrar();
      }
    };
    try {
      for (const [cielo, hora] of Object.entries(CIELOS)) await recorrer(cielo, hora);
    } finally {
      pagina.cerrar();
    }
  },
};
