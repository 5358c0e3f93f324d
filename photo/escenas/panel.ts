// El panel de una auditoría a medias, con todo cerrado y con un rubro abierto.
import { Repuesto, SinCarpeta } from '../../app/cimientos/carpetas/principal/fallas.ts';
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { SIN_SABER } from '../../app/cimientos/sellos/comun/aprobados.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enHoja, enLasDos, pantalla, type Sufijo } from '../escena.ts';

const LISTAS = {
  destraba: 'Lo que más destraba',
  visitas: 'Visitas',
  calendario: 'Calendario',
  cliente: 'El correo de esta semana',
  'pedir-equipo': 'Hola, equipo:',
  ficha: 'Las asambleas son en abril',
};

export const panel: Escena = {
  nombre: 'panel',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    delPanel.visor = PANEL;
    await js('varemo.visor().then(pintarVisor)');
    const lista = async (clave: keyof typeof LISTAS, sufijo: Sufijo) => {
      const boton = `[data-seccion="${clave}"] .plegable-boton`;
      await clicEn(boton);
      await js(
        (cual: string) => document.querySelector(`[data-seccion="${cual}"]`)!.scrollIntoView(),
        clave,
      );
      await pantalla(corrida, `panel-${clave}`, LISTAS[clave], sufijo);
      await clicEn(boton);
    };
    const deEntrada = async (sufijo: Sufijo) => {
      await pantalla(corrida, 'panel', 'Lo que espera de ti', sufijo);
      await clicEn('#visor-rubros .plegable-boton');
      await clicEn('[data-rubro="500"] > button');
      await pantalla(corrida, 'panel-rubro', 'Arqueo de caja', sufijo);
      await clicEn('#papeles-cerrar');
      await clicEn('#visor-rubros .plegable-boton');
    };
    const todo = async (sufijo: Sufijo) => {
      await deEntrada(sufijo);
      for (const clave of Object.keys(LISTAS) as (keyof typeof LISTAS)[])
        await lista(clave, sufijo);
      await enHoja(corrida, '#ver-programa', 'programa-hoja', () =>
        pantalla(corrida, 'programa', 'Tiene 2 abiertos', sufijo),
      );
      await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
      delPanel.visor = { ...PANEL, falla: { frase: new SinCarpeta().message, sinCarpeta: true } };
      await js('varemo.visor().then(pintarVisor)');
      await pantalla(corrida, 'panel-sin-carpeta', 'No encuentro la carpeta', sufijo);
      // Lo aprobado que no se pudo comprobar, en una a la que se le repuso lo que le faltaba.
      const papeles = PANEL.avance!.papeles.map(papel =>
        papel.estado === 'revisado'
          ? { ...papel, sin_comprobar: true as const, nota: `${SIN_SABER} ${papel.nota ?? ''}` }
          : papel,
      );
      delPanel.visor = {
        ...PANEL,
        avance: { ...PANEL.avance!, papeles },
        falla: { frase: new Repuesto().message, sinCarpeta: false, alDia: true },
      };
      await js('varemo.visor().then(pintarVisor)');
      await pantalla(corrida, 'panel-repuesto', 'no se perdió nada', sufijo);
      await clicEn('#visor-rubros .plegable-boton');
      await clicEn('[data-rubro="500"] > button');
      await pantalla(corrida, 'panel-sin-comprobar', 'Revisado, sin comprobar', sufijo);
      await clicEn('#papeles-cerrar');
      await clicEn('#visor-rubros .plegable-boton');
      await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
      delPanel.visor = PANEL;
      await js('varemo.visor().then(pintarVisor)');
    };
    await enLasDos(corrida, todo, deEntrada);
    delPanel.visor = null;
    await js('varemo.visor().then(pintarVisor)');
    await js('reiniciarChat()');
  },
};
