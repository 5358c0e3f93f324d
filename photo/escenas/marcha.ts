// Lo que decide el socio que firma en «Antes de firmar»: la empresa en funcionamiento, y si se puede auditar.
import { foto as delPanel } from '../../app/cimientos/panel/principal/ejemplo.ts';
import { sinSuPapel } from '../../app/firma/marcha/comun/ejemplo.ts';
import { verMarcha } from '../../app/firma/marcha/comun/ver.ts';
import { CORRECCIONES } from '../ejemplo_correcciones.ts';
import { PANEL } from '../ejemplo_panel.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const TITULO = '[data-seccion="firmar"] .plegable-boton';
const MARCHA = '#firmar-marcha';
const AUDITABLE = '#firmar-auditable';

/** Como lo ve quien la firma. */
const DEL_SOCIO = {
  ...PANEL,
  correcciones: {
    ...CORRECCIONES,
    yo: { ...CORRECCIONES.yo!, personaId: 'p1', nombre: 'Jorge Medina' },
  },
};

export const marcha: Escena = {
  nombre: 'marcha',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    const ver = async (panel: typeof PANEL) => {
      delPanel.visor = panel;
      await js('varemo.visor().then(pintarVisor)');
    };
    const acercar = (cual: string) =>
      js(lugar => document.querySelector(lugar)!.scrollIntoView({ block: 'start' }), cual);
    await ver(DEL_SOCIO);
    await enLasDos(corrida, async sufijo => {
      await clicEn(TITULO);
      await acercar(MARCHA);
      await pantalla(corrida, 'marcha', 'Revisa su evidencia y concluye tú', sufijo);
      await clicEn(`${MARCHA} .boton-acento`);
      await pantalla(corrida, 'marcha-asi', '¿Concluyes como su papel?', sufijo);
      await clicEn(`${MARCHA} .pregunta-quita .boton-texto`);
      await acercar(AUDITABLE);
      await pantalla(corrida, 'auditable', 'elige una de las tres salidas', sufijo);
      await clicEn(`${AUDITABLE} .boton-acento`);
      await clicEn(`${AUDITABLE} .segmento button`);
      await pantalla(corrida, 'auditable-decidir', 'Su fundamento: NIA 330', sufijo);
      await clicEn(`${AUDITABLE} .pregunta-quita .boton-texto`);
      await ver({ ...PANEL, marcha: verMarcha({ marcha: sinSuPapel() }) });
      await clicEn(`${MARCHA} summary`);
      await acercar(MARCHA);
      await pantalla(corrida, 'marcha-senales', 'su papel todavía no entra al alcance', sufijo);
      await clicEn(`${MARCHA} summary`);
      await clicEn(TITULO);
      await ver(DEL_SOCIO);
    });
    delPanel.visor = null;
  },
};
