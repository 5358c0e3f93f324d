// «Del SAT»: su sección, y su hoja desde que falta la e.firma hasta lo que se halló.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { foto as delSat } from '../../app/fuentes/sat/principal/ejemplo.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { SAT } from '../ejemplo_sat.ts';
import { crearDice, type Escena, enHoja, enLasDos, hasta, pantalla } from '../escena.ts';

const SECCION = '[data-seccion="sat"] .plegable-boton';
const CONTRASENA = 'girasoles';

export const sat: Escena = {
  nombre: 'sat',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const revisa = crearDice('sat');
    delPanel.visor = PANEL;
    await js('varemo.visor().then(pintarVisor)');
    await clicEn(SECCION);
    await enLasDos(corrida, async sufijo => {
      const llevar = (a: string) =>
        js(donde => document.querySelector(donde)!.scrollIntoView({ block: 'end' }), a);
      const ver = async (cual: keyof typeof SAT, dice: string, luego = async () => {}) => {
        delSat.sat = SAT[cual];
        await enHoja(corrida, '#sat-abrir', 'sat-hoja', async () => {
          await hasta(js, `document.querySelector('#sat-cuerpo').textContent.includes('${dice}')`);
          if (cual === 'sin' || cual === 'elegida') await llevar('#sat-contrasena');
          await pantalla(corrida, `sat-${cual}`, dice, sufijo);
          await luego();
        });
      };
      await ver('sin', 'Todavía no lo eliges.');
      await ver('elegida', 'certificado_ejemplo.cer', async () => {
        await js(escrita => {
          const campo = document.querySelector<HTMLInputElement>('#sat-contrasena')!;
          campo.value = escrita;
          campo.dispatchEvent(new Event('input'));
        }, CONTRASENA);
        await llevar('#sat-cuerpo .boton-acento');
        await clicEn('#sat-cuerpo .boton-acento');
        await pantalla(corrida, 'sat-pregunta', '¿Bajar del SAT todo el año?', sufijo);
        revisa(
          !(await js(`fotografo.seLeeAhi('${CONTRASENA}')`)),
          'la contraseña no se lee en la pantalla',
        );
      });
      revisa(
        (await js(`document.querySelector('#sat-contrasena').value`)) === '',
        'al cerrar la hoja, la contraseña se va',
      );
      await ver('bajando', 'Faltan unos 40 minutos.');
      await ver('noContesta', 'Revisa tu internet');
      await ver('efirma', 'No se le mandó nada al SAT.');
      await ver('listo', 'Ya está todo el año del SAT', async () => {
        await llevar('.sat-69b-bloque .como-funciona');
        await pantalla(corrida, 'sat-69b', 'Ya salieron de la lista · 1', sufijo);
      });
      await js(() => document.querySelector('#lista-sat')!.scrollIntoView());
      await pantalla(corrida, 'sat-seccion', 'Ver lo que se encontró', sufijo);
    });
    await clicEn(SECCION);
    delSat.sat = null;
    delPanel.visor = null;
  },
};
