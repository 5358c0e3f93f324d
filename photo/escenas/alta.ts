// El alta de una auditoría: recién abierta, ya lista, y con lo que hay que contestar o corregir.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { conAuditorias, DEL_DESPACHO, EMPRESA } from '../ejemplos.ts';
import { type Escena, enLasDos, hasta, pantalla } from '../escena.ts';

const LARGA = 'Estados de cuenta, conciliaciones y pagos de impuestos del ejercicio '.repeat(2);

export const alta: Escena = {
  nombre: 'alta',
  async tomar(corrida) {
    const { js } = corrida;
    const casa = carpetaPasajera();
    const carpeta = (...partes: string[]) => {
      const ruta = join(casa, ...partes);
      mkdirSync(ruta, { recursive: true });
      return ruta;
    };
    const cliente = carpeta('OneDrive - Despacho Ejemplo', 'Clientes', LARGA.trim());
    const equipo = carpeta('OneDrive - Despacho Ejemplo', 'Equipo', 'Ejemplo del Norte 2026');
    const abrir = async (suya: object, dice: string) => {
      await js(datos => window.abrirAltaCon(datos), suya);
      await hasta(js, `document.getElementById('alta-estado').textContent.startsWith('${dice}')`);
    };
    await enLasDos(corrida, async sufijo => {
      await abrir({}, 'Falta');
      await pantalla(corrida, 'alta', 'Falta', sufijo);
      const lista = { empresa: 'Ejemplo del Norte, S.A. de C.V.', cliente, equipo };
      await abrir(lista, 'Todo listo');
      await pantalla(corrida, 'alta-lista', 'Todo listo', sufijo);
      await conAuditorias(js, DEL_DESPACHO);
      const parecida = { empresa: EMPRESA.replace('S.A. de C.V.', 'SA DE CV'), ejercicio: '2026' };
      await abrir({ ...parecida, cliente: join(casa, 'ya no está') }, 'Contesta');
      await pantalla(corrida, 'alta-parecida', 'Contesta', sufijo);
      await conAuditorias(js, []);
    });
    await js("mostrar('asistente')");
  },
};
