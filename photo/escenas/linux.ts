// Preparar Linux en una compu con Windows, en cada uno de sus momentos.
import { avance } from '../../app/compu/linux/comun/pasos.ts';
import type { Momento } from '../../app/compu/linux/renderer/vista.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const MOMENTOS: [nombre: string, momento: Momento, dice: string][] = [
  ['linux', { en: 'antes' }, 'Windows te va a pedir permiso una vez'],
  ['linux-permiso', { en: 'corriendo', avance: avance(1, true) }, 'en su aviso, elige “Sí”.'],
  ['linux-corriendo', { en: 'corriendo', avance: avance(4) }, 'Paso 4 de 7'],
  ['linux-reiniciar', { en: 'reiniciar' }, 'Ya reinicié'],
  [
    'linux-error',
    {
      en: 'error',
      error:
        'No se pudo terminar en el paso 4, “los programas de los papeles”. Revisa tu internet y vuelve a intentarlo. Abajo, lo último que dijeron Windows y Linux.',
      paso: 4,
      ultimos: [
        'Err:1 http://archive.ubuntu.com/ubuntu noble InRelease',
        "  Temporary failure resolving 'archive.ubuntu.com'",
        'E: Failed to fetch http://archive.ubuntu.com/ubuntu/dists/noble/InRelease',
      ],
    },
    'Lo último que quedó anotado',
  ],
  ['linux-lista', { en: 'lista' }, 'Ahora conecta tu cuenta de Claude.'],
];

export const linux: Escena = {
  nombre: 'linux',
  async tomar(corrida) {
    const { js } = corrida;
    await enLasDos(corrida, async sufijo => {
      await js(`mostrar('asistente'), mostrar('linux')`);
      for (const [nombre, momento, dice] of MOMENTOS) {
        await js(suyo => window.pintarLinux(suyo), momento);
        await pantalla(corrida, nombre, dice, sufijo);
      }
      await js(() => {
        window.pintarLinux({ en: 'antes' });
        window.mostrar('asistente');
        const texto = 'Bajando lo nuevo de esta versión…';
        window.pintarPaquetes({ estado: 'instalando', texto, supo: false });
      });
      await pantalla(corrida, 'paquetes', 'Bajando lo nuevo de esta versión…', sufijo);
      await js(() => window.pintarPaquetes(null));
    });
  },
};
