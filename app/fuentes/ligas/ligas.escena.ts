// Las ligas de los papeles a su fuente: lo que se avisa antes de que salgan sin ellas, y a dónde lleva su botón.

import { conLateral } from '../../../photo/escena.ts';
import { recorrido } from '../../../photo/marco.ts';
import { aviso } from './comun/aviso.ts';

const SIN_LIGAS = 'saldrán sin ligas';
const CASOS: readonly [motivo: string | null, titulo: string, dice: string, boton: string][] = [
  [
    'sin_aplicacion',
    `Los papeles ${SIN_LIGAS}`,
    'Falta la aplicación de Microsoft',
    'Ver los pasos',
  ],
  ['no_en_su_onedrive', `Tus papeles ${SIN_LIGAS}`, 'otra organización', 'Ver los pasos'],
  ['fuera_de_onedrive', `Los papeles ${SIN_LIGAS}`, 'no está en OneDrive', 'Volver a elegirla'],
  [null, 'Comparte la carpeta con el socio', '“Personas específicas”, “Puede ver”', 'Entendido'],
];
const FOTOS = [
  'ag-aviso-sin-aplicacion',
  'ag-aviso-otra-organizacion',
  'ag-aviso-fuera',
  'ai-aviso-ligas',
];
const NADIE_LO_APRUEBA = '“Por aprobar” todavía no lo aprueba nadie';

export const lasLigas = recorrido({ nombre: 'ligas', etiqueta: 'ag' }, async marco => {
  const { js, clicEn, dice, foto, hasta, lee, panel, parte, revisa } = marco;

  await parte('el aviso', async () => {
    await panel({ ligas: aviso('sin_aplicacion', null) });
    await clicEn('#aviso-ligas .aviso-cabeza');
    for (const [i, [motivo, titulo, frase, principal]] of CASOS.entries()) {
      await panel({ ligas: aviso(motivo, null) });
      await js(() => document.querySelector('#aviso-ligas')!.scrollIntoView({ block: 'center' }));
      const cual = motivo ?? 'todo listo';
      const visto = await lee('#aviso-ligas');
      const rotulo = await lee('#aviso-ligas .aviso-rotulo');
      const botones = visto?.botones.slice(1) ?? [];
      dice(
        visto?.seVe &&
          rotulo?.texto === titulo &&
          visto.texto.includes(frase) &&
          visto.texto.includes('sólo en texto') === Boolean(motivo) &&
          `${botones.at(-1)}` === `${[principal, 'principal']}` &&
          botones[0]![0] === 'Entendido',
        `el aviso (${cual}): «${rotulo?.texto}», con ${botones.map(([texto]) => texto).join(' y ')}`,
      );
      await revisa(`el aviso de las ligas (${cual})`);
      await foto(FOTOS[i]!);
    }
    const comparte = await lee('#aviso-ligas');
    dice(
      comparte?.texto.includes(NADIE_LO_APRUEBA),
      `al compartir la carpeta con el socio se dice qué es “Por aprobar” (${comparte?.texto})`,
    );
  });

  /** Pica el botón de ese aviso y lee la parte de la cuenta a donde lleva. */
  const sigue = async (motivo: string) => {
    await panel({ ligas: aviso(motivo, null) });
    await clicEn('#aviso-ligas .boton-acento');
    await hasta(`[...document.querySelectorAll('#cuenta-cuerpo details[open]')].length > 0`);
    return js(() => {
      const parte = [...document.querySelectorAll('#cuenta-cuerpo .parte-hoja')].find(
        una => una.querySelector('h3')!.textContent === 'OneDrive del despacho',
      )!;
      const pasos = parte.querySelector('ol')!;
      const ultimo = [...parte.querySelectorAll('details')].at(-1)!;
      return {
        pasos: pasos.checkVisibility() ? pasos.children.length : 0,
        avisa: pasos.textContent!.includes('no marques “Consent on behalf of your organization”'),
        copiar: [...parte.querySelectorAll('button')].some(
          uno => uno.textContent === 'Copiar los pasos' && uno.checkVisibility(),
        ),
        aLaVista: pasos.getBoundingClientRect().top < innerHeight,
        compartir: ultimo.open ? ultimo.textContent! : '',
        pide: [...parte.querySelectorAll('input')].map(uno => uno.placeholder),
      };
    });
  };
  const cierra = async () => {
    await clicEn('#cuenta-cerrar');
    await hasta(`!document.querySelector('#cuenta').checkVisibility()`);
  };

  await parte('a dónde lleva', () =>
    conLateral(marco, async () => {
      const { compartir: _, ...visto } = await sigue('sin_aplicacion');
      dice(
        visto.pasos === 6 &&
          visto.avisa &&
          visto.copiar &&
          visto.aLaVista &&
          visto.pide.length === 2 &&
          visto.pide.every(una => una.startsWith('Pega aquí')),
        `“Ver los pasos”: sus 6 pasos, a la vista, sin marcar el consentimiento para toda la organización, con su “Copiar”, y qué se pega en cada caja (${JSON.stringify(visto)})`,
      );
      await revisa('los pasos de OneDrive');
      await foto('ag-onedrive-pasos');
      await cierra();
      const { compartir } = await sigue('no_en_su_onedrive');
      dice(
        ['Can view', 'Can edit', 'dentro de la organización', NADIE_LO_APRUEBA].every(una =>
          compartir.includes(una),
        ),
        'cómo compartir la carpeta: quien revisa, “Can view”; quien hace papeles, “Can edit”, con cuenta dentro de la organización, y qué es “Por aprobar”',
      );
      await foto('ai-onedrive-como');
      await cierra();
    }),
  );
});
