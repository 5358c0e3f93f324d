// Sin internet, sin la nube, y de vuelta: la pastilla de arriba y su hoja.
import { aviso } from '../../app/cimientos/nube/comun/aviso.ts';
import { INICIAL } from '../../app/cimientos/nube/comun/conexion.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const A_LAS_DIEZ = new Date(2026, 9, 7, 10, 5).getTime();
const SIN_INTERNET = aviso({ ...INICIAL, sinInternet: true, desde: A_LAS_DIEZ }, { porMandar: 2 });
const SIN_NUBE = aviso({ ...INICIAL, sinNube: true });
const VOLVIO = {
  tipo: 'volvio',
  texto: 'Volvió el internet',
  detalle: 'Todo sigue solo.',
} as const;

export const red: Escena = {
  nombre: 'red',
  tomar: corrida =>
    enLasDos(corrida, async sufijo => {
      const probar = (nuevo: typeof SIN_NUBE | typeof VOLVIO) =>
        corrida.js(cual => window.probarRed(cual, true), nuevo);
      await probar(SIN_INTERNET);
      await pantalla(corrida, 'sin-internet', SIN_INTERNET!.texto, sufijo);
      await probar(SIN_NUBE);
      await pantalla(corrida, 'sin-nube', SIN_NUBE!.texto, sufijo);
      await probar(VOLVIO);
      await pantalla(corrida, 'volvio-el-internet', VOLVIO.texto, sufijo);
      await probar(null);
    }),
};
