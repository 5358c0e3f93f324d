// En una auditoría que llevan varias compus, lo que decide el encargado o el socio: el auxiliar lo ve apagado, con quién
// lo hace. Al encargado, al titular sin papel y a quien trabaja solo nada se le apaga.

import {
  EL_AUXILIAR,
  enVariasCompus,
  LA_ENCARGADA,
  LA_TITULAR,
} from '../../../photo/ejemplo_equipo.ts';
import { FECHAS } from '../../../photo/ejemplo_fechas.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import type { WhoAmI } from '../../cimientos/nube/comun/registros.ts';
import type { Papel } from '../../cimientos/panel/comun/avance.ts';
import { foto as deLaRevision } from './principal/ejemplo.ts';

const PAPELES: readonly Papel[] = [
  { rubro: '500', nombre: 'Revisión de bancos', estado: 'listo', corrida: 'foto-bancos' },
];
const VISITAS = 'Decidir las visitas';
const CARTA = 'Ya la firmó';
const LAS_DECIDE = 'Las decide el encargado o el socio de la auditoría.';
const LO_ANOTA = 'Lo anota el encargado o el socio de la auditoría.';
const LO_APRUEBA = 'Lo aprueba el encargado o el socio de la auditoría.';

const falta = (clave: string, titulo: string, texto: string) => ({
  ...FECHAS.filas[0]!,
  clave,
  titulo,
  texto,
  fecha: null,
  nota: null,
  fundamento: null,
  hecha: false,
  deCliente: false,
  deEquipo: false,
  pastilla: { tono: 'warn', texto: 'Falta' } as const,
});
const SIN_DECIDIR = {
  ...FECHAS,
  filas: [
    falta(
      'visitas',
      'Las visitas',
      'Todavía no se deciden las visitas de la auditoría (al prepararla).',
    ),
    falta(
      'carta',
      'La carta de encargo',
      'Se arrancó sin la carta firmada: se puede seguir, pero el informe no se fecha sin ella.',
    ),
    ...FECHAS.filas.filter(({ clave }) => !['visitas', 'carta'].includes(clave)),
  ],
};

const pinta = ({ panel }: Marco, yo: WhoAmI, activo = true) =>
  panel({
    ...enVariasCompus(yo, PAPELES, { estado: { activo } }),
    fechas: SIN_DECIDIR,
    visitas: null,
  });

/** Lo que sólo le toca a alguno: cada botón con la razón de que esté apagado, lo que espera y la nota de la lista. */
const loSuyo = ({ js }: Marco) =>
  js(() => {
    const razon = (donde: string, texto: string) => {
      const suyo = [...document.querySelectorAll<HTMLElement>(`${donde} button`)].find(
        uno => uno.textContent === texto,
      );
      if (!suyo) return 'no está';
      return suyo.ariaDisabled === 'true' ? suyo.title : '';
    };
    return {
      apagados: {
        revisar: razon('#revisar-filas', 'Revisar'),
        carta: razon('#calendario-filas', 'Ya la firmó'),
        visitas: razon('#calendario-filas', 'Decidir las visitas'),
        firmar: razon('#lista-firmar', 'Decidir las visitas'),
      },
      espera: [...document.querySelectorAll<HTMLElement>('#te-espera-filas > *')].map(
        una => una.dataset.clave,
      ),
      nota: document.querySelector('#revisar-nota')!.textContent!,
    };
  });

export const cadaQuien = recorrido({ nombre: 'cada-quien', etiqueta: 'aa' }, async marco => {
  const { js, dice, clicEn, hasta, lee, parte, pon, revisa, foto } = marco;
  const traer = (cual: string) =>
    js(suyo => document.querySelector(suyo)!.scrollIntoView({ block: 'center' }), cual);
  const LAS_VISITAS = '#calendario-filas > :first-child';

  await pinta(marco, LA_ENCARGADA);
  for (const lista of ['firmar', 'calendario', 'revisar'])
    await clicEn(`#lista-${lista} .plegable-boton`);

  await parte('las visitas', async () => {
    const fila = await lee(LAS_VISITAS);
    await clicEn(`${LAS_VISITAS} .boton-acento`);
    const pregunta = await lee(`${LAS_VISITAS} .pregunta-quita`);
    dice(
      fila?.botones.some(([texto, clase]) => texto === VISITAS && clase === 'principal') &&
        pregunta?.texto.startsWith('¿Decidir las visitas?') &&
        pregunta.botones.map(([texto]) => texto).join() === `Cancelar,${VISITAS}`,
      `en el calendario, “${VISITAS}” es lo principal de su renglón y pregunta antes, ahí mismo (${pregunta?.texto})`,
    );
    await traer(`${LAS_VISITAS} .pregunta-quita`);
    await revisa('la pregunta de “Decidir las visitas”');
    await foto('aa-visitas-pregunta');
    await clicEn(`${LAS_VISITAS} .pregunta-quita .boton-texto`);
  });

  const SIN_PAPEL = { ...LA_TITULAR, rol: null };
  for (const [quien, yo, activo] of [
    ['la encargada, en equipo', LA_ENCARGADA, true],
    ['el titular que no ha escogido su papel, en equipo', SIN_PAPEL, true],
    ['el auxiliar que la lleva solo', EL_AUXILIAR, false],
  ] as const)
    await parte(quien, async () => {
      await pinta(marco, yo, activo);
      const { apagados, espera, nota } = await loSuyo(marco);
      dice(
        Object.values(apagados).every(razon => razon === '') &&
          espera.includes('revisar') &&
          nota.endsWith('falta la tuya.'),
        `a ${quien}, nada se le apaga (${JSON.stringify({ apagados, espera, nota })})`,
      );
    });

  await parte('el auxiliar, en equipo', async () => {
    await pinta(marco, EL_AUXILIAR);
    const { apagados, espera, nota } = await loSuyo(marco);
    dice(
      apagados.revisar === '' &&
        apagados.carta === LO_ANOTA &&
        apagados.visitas === LAS_DECIDE &&
        apagados.firmar === LAS_DECIDE,
      `al auxiliar en equipo se le apagan “${CARTA}” y “${VISITAS}”, en los dos lugares, y dicen a quién le toca; revisar sí puede (${JSON.stringify(apagados)})`,
    );
    dice(
      !espera.includes('revisar') && /los? aprueba el encargado o el socio\.$/.test(nota),
      `lo que está para revisar no lo espera a él, y la lista dice quién lo aprueba (${espera}; ${nota})`,
    );
    await traer(LAS_VISITAS);
    await revisa('el calendario de un auxiliar');
    await foto('aa-auxiliar-calendario');

    pon(deLaRevision, { noPuede: LO_APRUEBA });
    await clicEn('#revisar-filas .boton-acento');
    await hasta(`document.querySelector('#aprobar-boton').ariaDisabled === 'true'`);
    await clicEn('#aprobar-boton');
    const globo = await lee('#globo:popover-open');
    dice(
      (await lee('#aprobar'))?.seVe && globo?.texto.includes(LO_APRUEBA),
      `en la hoja «Revisar», “Aprobar” está apagado y dice a quién le toca (${globo?.texto})`,
    );
    await foto('aa-auxiliar-aprobar');
  });
});
