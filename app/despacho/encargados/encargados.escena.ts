// «Quién lleva cada auditoría»: con muchas, al escoger, y como la ve un socio que sólo cambia las suyas.

import { CUARENTA, ENCARGADAS } from '../../../photo/despacho_grande.ts';
import { crearDice, type Escena, enLasDos, lee, pantalla } from '../../../photo/escena.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { comoSiempre, foto } from './principal/ejemplo.ts';

const TITULO = 'Quién lleva cada auditoría';

export const encargados: Escena = {
  nombre: 'encargados',
  abierta: true,
  async tomar(corrida) {
    const { js } = corrida;
    const dice = crearDice('encargados');
    const repartidas = CUARENTA.slice(2).map(({ huella }, i) => [
      huella,
      ENCARGADAS[i % ENCARGADAS.length]!.id,
    ]);
    await enLasDos(corrida, async sufijo => {
      comoSiempre();
      Object.assign(foto, { auditorias: CUARENTA, personas: ENCARGADAS });
      foto.encargados = Object.fromEntries(repartidas);
      await enSuParte(corrida, TITULO, 'Ver 35 más', async () => {
        await pantalla(corrida, 'tu-cuenta-encargados', '2 sin encargado', sufijo);
        await js(() => {
          const [riel] = document.querySelectorAll('[aria-label^="Quién lleva "]');
          riel!.closest('.parte-hoja')!.querySelector('details')!.open = true;
        });
        await pantalla(corrida, 'tu-cuenta-encargados-como', 'un encargado a la vez', sufijo);
        await js(() => {
          const [riel] = document.querySelectorAll('[aria-label^="Quién lleva "]');
          riel!.querySelectorAll('button')[1]!.click();
          riel!.closest('.fila-lista')!.scrollIntoView({ block: 'start' });
        });
        await pantalla(corrida, 'tu-cuenta-encargados-pregunta', 'deja de llevarla', sufijo);
      });
      await enSuParte(corrida, 'Personas del despacho', 'Elegir cuáles', async () => {
        await js(() => {
          const caja = document.querySelector('.lleva-encargado')!;
          const cerrada = '.fila-cabeza[aria-expanded="false"]';
          caja.closest('.persona-fila')!.querySelector<HTMLElement>(cerrada)?.click();
          caja.querySelector('button')!.click();
          caja.scrollIntoView({ block: 'start' });
        });
        await pantalla(corrida, 'tu-cuenta-encargados-suyas', 'Prendidas, las que lleva', sufijo);
      });

      comoSiempre();
      foto.cambiaEn = [foto.auditorias[0]!.huella];
      await enSuParte(
        corrida,
        TITULO,
        'La cambian quien la firma y el titular.',
        async () => {
          await pantalla(
            corrida,
            'tu-cuenta-encargados-socio',
            'La cambian quien la firma',
            sufijo,
          );
          const rieles = await js(
            `document.querySelectorAll('[aria-label^="Quién lleva "][role="radiogroup"]').length`,
          );
          dice(rieles === 1, `un socio sólo escoge en las suyas: ${rieles}`);
        },
        'socio',
      );
    });
    comoSiempre();
    Object.assign(foto, { auditorias: [], personas: [] });
    await enSuParte(corrida, TITULO, 'primero dale a alguien', async () => {
      await pantalla(corrida, 'tu-cuenta-encargados-nadie', 'Todavía no hay auditorías');
      const suya = await lee(js, '.encargado-avisos');
      dice(
        suya?.texto.includes('el papel de encargado') === true,
        `qué hacer primero: ${suya?.texto}`,
      );
    });
    comoSiempre();
  },
};
