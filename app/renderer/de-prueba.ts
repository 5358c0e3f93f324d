// La página completa, como la ve una persona, con lo que conteste cada prueba.
import { join } from 'node:path';
import { abrirPagina, type Prueba } from '../../escritorio/pagina_de_prueba.ts';
import { armarEsqueleto } from '../../herramientas/esqueleto.mjs';
import { paraVer } from '../comun/marco/letra.ts';
import type { AuditListEntry } from '../comun/nucleo/registros.ts';
import { RAIZ } from '../principal/nucleo/lugares.ts';

export type Contesta = Record<string, (...argumentos: never[]) => unknown>;

export interface PaginaDePrueba extends Prueba {
  ver<T>(expresion: string): Promise<T>;
  /** Un clic del ratón en medio de lo que cumple el selector. */
  pica(selector: string): Promise<void>;
  /** Espera a que la expresión sea cierta. */
  hasta(expresion: string): Promise<void>;
}

/** Todo lo que la página pide o escucha al abrir. */
const NADA = Object.fromEntries(
  [
    'alAuditorias',
    'alEvento',
    'alEsperandoSesion',
    'alLetra',
    'alRed',
    'antesDeCambiar',
    'red',
  ].map(miembro => [miembro, () => null]),
);

/** `guion` corre después de encender la página. */
export async function abrirTodo(contesta: Contesta = {}, guion = ''): Promise<PaginaDePrueba> {
  const esqueleto: string = armarEsqueleto(join(RAIZ, 'app/renderer/esqueleto'));
  const pagina = await abrirPagina({
    cuerpo: esqueleto.slice(esqueleto.indexOf('<body>') + 6, esqueleto.indexOf('</body>')),
    estilos: '@import "./estilos/estilos.css";',
    guion: `import './app.ts';
      window.$ = s => document.querySelector(s);
      window.textos = s => [...document.querySelectorAll(s)].map(e => e.textContent);
      window.seVe = s => $(s).checkVisibility();
      window.estilo = (s, cual) => getComputedStyle($(s))[cual];
      ${guion}`,
    varemo: {
      ...NADA,
      auditoria: () => null,
      auditorias: () => ({ actual: null, auditorias: [] }),
      ayuda: () => ({ correo: 'soporte@varemo.invalid', aviso: null }),
      cuenta: () => ({ sinNube: true, resumen: 'Sin despacho conectado' }),
      glosario: () => ({ terminos: [] }),
      letra: () => paraVer('grande', 'normal'),
      ...contesta,
    },
  });
  const ver = <T>(expresion: string) => pagina.ventana.evaluar<T>(expresion);
  return {
    ...pagina,
    ver,
    async pica(selector) {
      const [x, y] = await ver<[number, number]>(`(() => {
        const e = $(${JSON.stringify(selector)});
        e.scrollIntoView({ block: 'nearest', behavior: 'instant' });
        const { left, top, width, height } = e.getBoundingClientRect();
        return [left + width / 2, top + height / 2];
      })()`);
      await pagina.ventana.clic(x, y);
    },
    async hasta(expresion) {
      const desde = Date.now();
      while (!(await ver(expresion))) {
        if (Date.now() - desde > 5000) throw new Error(`No llegó a pasar: ${expresion}`);
        await new Promise(listo => setTimeout(listo, 20));
      }
    },
  };
}

export const auditoria = (
  empresa: string,
  ejercicio: string,
  mas: Partial<AuditListEntry> = {},
): AuditListEntry => ({
  trabajo: `/casa/${empresa}`,
  empresa,
  identidad: empresa,
  ejercicio,
  ejercicios: [ejercicio],
  existe: true,
  prueba: false,
  ejemplo: false,
  trabajando: false,
  cerrado: null,
  sinSocio: false,
  ...mas,
});
