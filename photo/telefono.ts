// La página del celular para las escenas: uno de mentira, con el ejemplo del despacho, que se recorre con el dedo y se
// fotografía bajo los dos cielos.
import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { carpetaPasajera } from '../app/cimientos/nucleo/principal/archivos.ts';
import { ultimoJson } from '../app/cimientos/programas/principal/respuesta.ts';
import type { Contenido, Lista } from '../celular/copia/registros.ts';
import { type Registro, registroDeEjemplo } from '../celular/de_mentira/despacho.ts';
import { abrirCelular, type Celular, servirSola } from '../celular/de_mentira/navegador.ts';
import { conGuarda, type Dice } from './decir.ts';
import type { Escena } from './escena.ts';
import { CIELOS, type Cielo } from './resumen.ts';

const AGENTE =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.0 Mobile/15E148 Safari/604.1';

interface Fila {
  titulo: string;
  texto: string;
  /** El que más pesa lleva «*». */
  botones: readonly string[];
}

export interface Medidas {
  ancho: number;
  alto: number;
  /** Lo que se queda arriba, para su hora, y abajo, para su raya. */
  orillas?: readonly [arriba: number, abajo: number];
}

const IPHONE: Medidas = { ancho: 390, alto: 844 };

export interface Telefono extends Celular {
  /** Le pone ese ejemplo, recién abierto. */
  con(ejemplo: object): Promise<void>;
  mide(medidas: Medidas): Promise<void>;
  /** Bajo los dos cielos; `sola`, con el que se haya escogido. */
  fotografia(nombre: string, sola?: true): Promise<void>;
  filas(donde: string): Promise<Fila[]>;
  /** Lo que se lee de cada uno. */
  textos(selector: string): Promise<string[]>;
  /** Lo que ya salió del celular. */
  salio(): Promise<Contenido[]>;
  alCentro(selector: string): Promise<unknown>;
}

function conSuCamara(celular: Celular, prefijo: string, dice: Dice): Telefono {
  const ponerHora = (hora: number) =>
    celular.ver(`(() => {
      const otra = new URL(location.href);
      otra.searchParams.set('hora', '${hora}');
      history.replaceState(history.state, '', otra);
      document.dispatchEvent(new Event('visibilitychange'));
    })()`);
  const tomar = async (nombre: string, cielo: Cielo) =>
    writeFile(join(dirname(prefijo), `${cielo}-${nombre}.png`), await celular.foto());
  let primero: Cielo = 'dia';
  return {
    ...celular,
    con: ejemplo => celular.ver(`varemoEjemplo(${JSON.stringify(ejemplo)})`),
    async mide({ alto, ancho, orillas: [arriba, abajo] = [59, 34] }) {
      await celular.pedir('Emulation.setDeviceMetricsOverride', {
        width: ancho,
        height: alto,
        deviceScaleFactor: 2,
        mobile: true,
      });
      await celular.ver(`for (const [cual, px] of [['--arriba', ${arriba}], ['--abajo', ${abajo}]])
        document.documentElement.style.setProperty(cual, px + 'px')`);
    },
    async fotografia(nombre, sola) {
      const estorba = await celular.loQueEstorba();
      await tomar(nombre, sola ? 'dia' : primero);
      if (!sola) {
        primero = primero === 'dia' ? 'noche' : 'dia';
        await ponerHora(CIELOS[primero]);
        await tomar(nombre, primero);
        const fase = await celular.ver<string>('document.documentElement.dataset.fase');
        if (fase !== primero) estorba.push(`a las ${CIELOS[primero]} su cielo es de ${fase}`);
      }
      dice(estorba.length === 0, `${nombre}: cabe y se pica (${estorba.join(', ') || 'bien'})`);
    },
    filas: donde =>
      celular.ver(`[...document.querySelectorAll('${donde} .fila')].map(una => ({
        titulo: una.querySelector('strong').textContent,
        texto: una.innerText.replace(/\\s+/g, ' '),
        botones: [...una.querySelectorAll('button')].filter(uno => uno.checkVisibility())
          .map(uno => uno.innerText + (uno.matches('.boton-principal') ? '*' : '')),
      }))`),
    textos: selector =>
      celular.ver(`[...document.querySelectorAll(${JSON.stringify(selector)})]
        .filter(uno => uno.checkVisibility()).map(uno => uno.innerText.replace(/\\s+/g, ' ').trim())`),
    salio: () => celular.ver('decisionesCelular.map(una => JSON.parse(una.contenido))'),
    alCentro: selector =>
      celular.ver(`document.querySelector('${selector}').scrollIntoView({ block: 'center' })`),
  };
}

/** Una escena en un celular aparte: la ventana de la aplicación no se toca. */
export const enUnCelular = (
  nombre: string,
  dice: Dice,
  pasos: (tel: Telefono, ejemplo: Registro) => Promise<unknown>,
): Escena => ({
  nombre,
  async tomar({ app: { prefijo, programa } }) {
    const salida = carpetaPasajera();
    const hecho = await programa('vista.py', ['ejemplo', '--salida', salida, '--json']);
    const ejemplo = registroDeEjemplo(ultimoJson(hecho.salida) as unknown as Lista);
    const pagina = await servirSola();
    const celular = await abrirCelular({
      direccion: `${pagina.direccion}?ejemplo&hora=${CIELOS.dia}`,
      agente: AGENTE,
    });
    const tel = conSuCamara(celular, prefijo, dice);
    try {
      const features = [{ name: 'prefers-reduced-motion', value: 'reduce' }];
      await tel.pedir('Emulation.setEmulatedMedia', { features });
      await tel.mide(IPHONE);
      await conGuarda(dice, () => pasos(tel, ejemplo));
      dice(tel.errores.length === 0, `la página no escribió errores (${tel.errores.join('; ')})`);
    } finally {
      await celular.cerrar();
      pagina.cerrar();
    }
  },
});
