// La página del celular, en uno de mentira: cada pantalla con su foto, sin nada que no quepa ni que el pulgar no atine.
import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { ultimoJson } from '../../app/cimientos/programas/principal/respuesta.ts';
import type { Lista } from '../../celular/copia/registros.ts';
import { deVersionDeAntes, registroDeEjemplo } from '../../celular/de_mentira/despacho.ts';
import { abrirCelular, type Celular, servirSola } from '../../celular/de_mentira/navegador.ts';
import { crearDice, type Escena } from '../escena.ts';
import { CIELOS } from '../resumen.ts';

/** Lo que un iPhone se queda arriba, para su hora, y abajo, para su raya. */
const ORILLAS = `for (const [cual, cuanto] of [['--arriba', '59px'], ['--abajo', '34px']])
  document.documentElement.style.setProperty(cual, cuanto)`;

type Fila = readonly [titulo: string, texto: string, botones: readonly string[]];

/** La copia que dejó una compu con una versión de antes: lo que ella no entiende de lejos se dice, sin botón. */
async function deAntes(celular: Celular, foto: (nombre: string) => Promise<void>): Promise<void> {
  const dice = crearDice('q2');
  const filas = (donde: string) =>
    celular.ver<Fila[]>(`[...document.querySelectorAll('${donde} .fila')].map(una => [
      una.querySelector('strong').textContent,
      una.innerText.replace(/\\s+/g, ' '),
      [...una.querySelectorAll('button')].filter(uno => uno.checkVisibility()).map(uno => uno.innerText),
    ])`);
  await celular.dice('#todas-lista', /Servicios Modelo/);
  const suya = (await filas('#todas-lista')).find(([titulo]) =>
    titulo.includes('Servicios Modelo'),
  );
  dice(
    suya?.[1].includes('1 por calificar') && /\d+ más/.test(suya[1]),
    `todas las auditorías, en el celular: lo que espera cada una (${suya?.[1]})`,
  );
  await foto('q2-celular-todas');
  await celular.pica('#todas-lista .fila', 'Servicios Modelo');
  await celular.dice('#auditoria-cuerpo', /Cortes de caja/);
  const suyas = await filas('#auditoria-cuerpo');
  const sinBoton = (titulo: string, ...textos: string[]) => {
    const fila = suyas.find(([suyo]) => suyo.startsWith(titulo));
    dice(
      fila?.[2].length === 0 && textos.every(texto => fila[1].includes(texto)),
      `lo que no se puede pedir de lejos dice dónde, sin botón: ${fila?.[1]} (${fila?.[2]})`,
    );
  };
  sinBoton('Cortes de caja', 'Terminó');
  sinBoton('¿Se circulariza', 'Se contesta en el chat de la compu que la lleva');
  sinBoton('Pagos posteriores', 'No terminó', 'Se vuelve a pedir desde la compu que la lleva');
  await foto('q2-celular-espera');
  await celular.ver(`[...document.querySelectorAll('#auditoria-cuerpo .fila')]
    .find(una => una.textContent.includes('¿Se circulariza')).scrollIntoView({ block: 'center' })`);
  await foto('q2-celular-espera-abajo');
}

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
        await writeFile(join(dirname(prefijo), `${cielo}-${nombre}.png`), await celular.foto());
      };
      try {
        await celular.ver(ORILLAS);
        const deOtra = deVersionDeAntes(ejemplo);
        await celular.ver(`varemoEjemplo(${JSON.stringify({ ...deOtra, cerrado: true })})`);
        await foto('en-el-celular-cerrado');
        await celular.pica('#abrir');
        await deAntes(celular, foto);
        await celular.ver(`varemoEjemplo(${JSON.stringify(ejemplo)})`);
        await celular.pica('#todas-lista .fila', 'Servicios Modelo');
        await celular.dice('#auditoria-cuerpo', /Para revisar/);
        await foto('en-el-celular-espera');
        for (const pestana of ['avance', 'fechas']) {
          await celular.pica(`[data-pestana="${pestana}"]`);
          await foto(`en-el-celular-${pestana}`);
        }
        await celular.pica('[data-pestana="espera"]');
        await celular.pica('#auditoria-cuerpo button', 'Ver en PDF');
        await celular.pica('.pregunta-antes button', 'Pedirlo');
        await celular.dice('#papel-estado', /2 páginas/);
        await foto('en-el-celular-papel');
        await celular.pica('#papel-acciones button', 'Aprobar');
        await celular.pica('#decidir-si');
        await celular.dice('#decidir-mensaje', /contra su fuente/);
        await foto('en-el-celular-aprobar');
        await celular.pica('#pestanas button', 'Decisiones');
        await celular.dice('#decisiones-lista', /Por confirmar/);
        await foto('en-el-celular-decisiones');
        await celular.pica('#pestanas button', 'Celular');
        await foto('en-el-celular-este');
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
