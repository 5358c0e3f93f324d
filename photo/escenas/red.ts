// Sin internet, sin la nube, y de vuelta: la pastilla de arriba y su hoja.
import { aviso } from '../../app/comun/nube/aviso.ts';
import { INICIAL } from '../../app/comun/nube/conexion.ts';
import { type Escena, enLasDos } from '../escena.ts';

const A_LAS_DIEZ = new Date(2026, 9, 7, 10, 5).getTime();

export const red: Escena = {
  nombre: 'red',
  tomar: corrida =>
    enLasDos(corrida, async sufijo => {
      const { js, foto, aire } = corrida;
      const probar = (nuevo: unknown, abrir = false) =>
        js(`probarRed(${JSON.stringify(nuevo)}, ${abrir})`);
      const chica = sufijo && ', en la ventana chica';
      const sinInternet = { ...INICIAL, sinInternet: true, desde: A_LAS_DIEZ };
      await probar(aviso(sinInternet, { porMandar: 2 }), true);
      await foto(`sin-internet${sufijo}`);
      await aire(`Sin internet${chica}`);
      await probar(aviso({ ...INICIAL, sinNube: true }), true);
      await foto(`sin-nube${sufijo}`);
      await aire(`Sin la nube${chica}`);
      await probar({
        tipo: 'volvio',
        texto: 'Volvió el internet',
        detalle: 'Todo sigue solo.',
      });
      await foto(`volvio-el-internet${sufijo}`);
      await probar(null);
    }),
};
