// «Quién ve qué auditoría»: tres equipos de un despacho de cuarenta auditorías, armar uno y quitarlo.

import { CUARENTA, GENTE } from '../../../photo/despacho_grande.ts';
import { type Escena, enLasDos, pantalla } from '../../../photo/escena.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import {
  foto as deEncargados,
  comoSiempre as encargadosComoSiempre,
} from '../encargados/principal/ejemplo.ts';
import { comoSiempre, foto } from './principal/ejemplo.ts';

const TITULO = 'Quién ve qué auditoría';

/** Un auxiliar no ve las copias de nadie: sólo queda quien antes fue encargado. */
const DEL_NORTE = [
  ...GENTE.filter(({ rol, estado }) => rol && estado === 'activa'),
  ...GENTE.filter(({ rol }) => !rol).slice(0, 1),
];

export const equipos: Escena = {
  nombre: 'equipos',
  abierta: true,
  async tomar(corrida) {
    const { js } = corrida;
    /** Pica ese botón de la parte y la trae arriba. */
    const pica = (texto: string) =>
      js(
        ([titulo, dice]) => {
          const parte = [...document.querySelectorAll('.parte-hoja')].find(
            una => una.querySelector('h3')?.textContent === titulo,
          )!;
          const boton = [...parte.querySelectorAll('button')].find(b => b.textContent === dice)!;
          const fila = boton.closest('.fila-lista');
          boton.click();
          (fila ?? parte.querySelector('.equipo-nuevo'))!.scrollIntoView({ block: 'start' });
        },
        [TITULO, texto] as const,
      );
    await enLasDos(corrida, async sufijo => {
      comoSiempre();
      deEncargados.auditorias = CUARENTA;
      foto.gente = GENTE.map(una => ({ ...una }));
      const huellas = CUARENTA.map(({ huella }) => huella);
      const [uno, otro] = foto.equipos;
      Object.assign(uno!, {
        personas: DEL_NORTE.map(({ id }) => id),
        empresas: huellas.slice(0, 12),
      });
      Object.assign(otro!, { personas: ['p1'], empresas: huellas.slice(12, 13) });
      foto.equipos.push({ ...otro!, id: 'e00000003', personas: ['ya no está'] });
      await enSuParte(corrida, TITULO, 'Ver 7 más', async () => {
        const suGente = sufijo ? 'María Fernanda' : 'Ver 2 más';
        await pantalla(corrida, 'tu-cuenta-equipos', suGente, sufijo);
        await pica('Armar un equipo');
        await pantalla(corrida, 'tu-cuenta-equipos-armar', 'Su gente · ', sufijo);
        await pica('Quitarlo');
        await pantalla(corrida, 'tu-cuenta-equipos-quitar', '¿Quitar este equipo?', sufijo);
      });
    });
    foto.gente = [];
    foto.equipos = [];
    await enSuParte(corrida, TITULO, 'primero dale a alguien', () =>
      pantalla(corrida, 'tu-cuenta-equipos-nadie', 'Sin equipos'),
    );
    comoSiempre();
    encargadosComoSiempre();
  },
};
