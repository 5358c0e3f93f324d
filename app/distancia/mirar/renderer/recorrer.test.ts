import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import {
  COPIA,
  copiaCon,
  DEL_ENCARGADO as LA_DEL_ENCARGADO,
  PEDIDOS,
} from '../../../../photo/ejemplo_copia.ts';
import { PANEL } from '../../../../photo/ejemplo_panel.ts';
import { PUENTE } from '../../../casa/comun/puente.ts';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { DEL_ENCARGADO } from '../../decisiones/comun/clases.ts';
import type { RemoteDecisionType } from '../../decisiones/comun/registros.ts';
import type { RegistroDeCopia } from '../comun/registros.ts';

/** Lo que mira, abre o se le manda a la compu que la lleva. */
const PUEDE = [
  'pedirPapel',
  'pedidosVista',
  'abrirCopiaPapel',
  'abrirNota',
  'abrirLigaDeFuente',
  'contraHoja',
  'misDecisiones',
  'decidirDistancia',
  'encargados',
  'guardarEncargados',
  'calidadSocios',
  'vistas',
  'cerrarVista',
  'abrirVista',
  'marcarEntrada',
  'auditorias',
  'antesDeCambiar',
  'auditoriasDelDespacho',
  'copiaEntendida',
  'glosario',
  'verNorma',
  'escribirPortapapeles',
  'copiaEnWord',
  // Lo que la página pregunta sola, cada tanto.
  'cuenta',
  'cuentaClaude',
  'planClaude',
  'claudeCode',
  'piezasCompu',
  'capacitacion',
  'respaldo',
  'version',
  'queCambio',
  'fallaActualizacion',
  'limites',
  'accesosDeCopia',
];

const RECORRE = `
  import { pintarVisor, recibirCambios, verDespacho } from './cimientos/panel/renderer/visor.ts';
  import { cerrarPreguntas } from './cimientos/piezas/renderer/pregunta/pregunta.ts';
  import { mostrar, vistaActual } from './cimientos/marco/renderer/vistas.ts';
  import { chat } from './asistente/chat/renderer/estado.ts';
  for (const miembro of ${JSON.stringify(Object.keys(PUENTE))}) varemo[miembro] ??= async () => null;
  // Aquí no se mira cómo se ve: sin brillos ni movimiento, cada clic cuesta menos.
  document.head.insertAdjacentHTML('beforeend',
    '<style>* { backdrop-filter: none !important; animation: none !important; transition: none !important }' +
    '#cielo { display: none !important }</style>');
  window.llamadas = [];
  for (const [miembro, pide] of Object.entries(varemo))
    varemo[miembro] = (...que) => {
      llamadas.push([miembro, window.enCual, ...que]);
      return pide(...que);
    };
  window.ensena = registro => { verDespacho(); pintarVisor(registro); };
  window.abierta = recibirCambios;
  const dice = e => (e.ariaLabel || e.textContent).trim();
  const claveDe = e => [e.closest('[id]')?.id,
    e.closest('.fila-lista, .papel, .te-espera-fila')?.querySelector('.nombre-papel, .chip, strong')?.textContent, dice(e)].join(' › ');
  const CONTROLES = 'button, summary, a, input, textarea, select';
  const SE_VA = '#solo-ver-volver, #solo-ver-trabajarla, #solo-ver-compus *';
  const hojas = () => [...document.querySelectorAll('.hoja-fondo:not([hidden])')];
  const porVer = () => [...(hojas().at(-1) ?? document.querySelector('#visor')).querySelectorAll(CONTROLES)]
    .filter(e => e.checkVisibility({ visibilityProperty: true }) && !e.disabled && !e.matches(SE_VA))
    // De abajo hacia arriba: lo que se acaba de abrir va antes que lo que lo cerraría.
    .findLast(e => !vistos.has(claveDe(e)));
  const cuadro = () => new Promise(listo => setTimeout(listo, 0));
  const vistos = new Set();
  /** Pica todo lo que se ve, lo que eso enseñe, y dice que sí a todo lo que pregunte. */
  window.recorre = async registro => {
    vistos.clear();
    for (;;) {
      const uno = porVer();
      const hoja = hojas().at(-1);
      if (!uno && !hoja) break;
      if (!uno) {
        hoja.hidden = true;
        continue;
      }
      window.enCual = claveDe(uno);
      vistos.add(enCual);
      for (const caja of document.querySelectorAll('textarea'))
        caja.value ||= 'Revisa otra vez el auxiliar de marzo.';
      uno.click();
      await cuadro();
      document.querySelector('.pregunta-quita .hoja-acciones > :last-child')?.click();
      await cuadro();
      cerrarPreguntas();
      // Lo que se plegó al picarlo se abre otra vez: adentro puede quedar algo.
      if (uno.isConnected && uno.ariaExpanded === 'false') uno.click();
      if (vistaActual !== 'asistente') mostrar('asistente');
      if (!document.body.classList.contains('solo-ver')) ensena(registro);
    }
    return [...vistos];
  };
  // Lo que no se pudo, con su hoja ya cerrada, se dice ahí: eso no se le pide a nadie.
  window.conElAsistente = () => [chat.sobre, document.querySelectorAll('.mensajes .burbuja.tuya').length];`;

let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo(
    {
      pedidosVista: () => PEDIDOS,
      copiaEnWord: () => ({ cancelado: true }),
      pedirPapel: () => ({ ok: true, pedidos: PEDIDOS }),
      abrirCopiaPapel: () => ({ ok: true, abierta: '' }),
      abrirLigaDeFuente: () => ({ ok: true }),
      verNorma: () => ({ error: 'No está.' }),
      decidirDistancia: () => ({ error: 'La nube no lo recibió.' }),
    },
    RECORRE,
  );
});
after(() => pagina.cerrar());

const SIEMPRE = ['asi_pendiente', 'pedir_papel', 'platica_pendiente'] as const;
/** Lo que a cada quien le toca, y lo que manda con sólo picar. */
const CASOS: [
  quien: string,
  copia: RegistroDeCopia,
  toca: readonly RemoteDecisionType[],
  manda: readonly RemoteDecisionType[],
][] = [
  [
    'el socio',
    COPIA,
    [...SIEMPRE, 'aprobar', 'cambio_papel', 'asi_materialidad'],
    [...SIEMPRE, 'asi_materialidad'],
  ],
  ['el encargado', LA_DEL_ENCARGADO, DEL_ENCARGADO, [...SIEMPRE, 'pedir_al_asistente']],
  ['quien sólo la mira', copiaCon({ decide: false, papel: null }), [], []],
];

for (const [quien, copia, toca, manda] of CASOS)
  test(`en una copia, nada de lo que ${quien} pica cambia una auditoría de esta compu`, async () => {
    await pagina.ver(`abierta(${JSON.stringify({ ...PANEL, trabajo: '/casa/la-mia' })})`);
    await pagina.asienta();
    await pagina.ver('void (llamadas.length = 0)');
    await pagina.ver(`ensena(${JSON.stringify(copia)})`);
    await pagina.asienta();
    const antes = await pagina.ver('conElAsistente()');
    const picados = await pagina.ver<string[]>(`recorre(${JSON.stringify(copia)})`);
    assert.ok(picados.length > 40, picados.join('\n'));
    const llamadas = await pagina.ver<[string, string, ...unknown[]][]>('llamadas');
    const deMas = llamadas.filter(([miembro]) => !PUEDE.includes(miembro));
    assert.equal(deMas.map(una => JSON.stringify(una)).join('\n'), '');
    const mandado = llamadas.flatMap(([miembro, , d]) =>
      miembro === 'decidirDistancia' ? [(d as { tipo: RemoteDecisionType }).tipo] : [],
    );
    assert.deepEqual(
      mandado.filter(una => !toca.includes(una)),
      [],
    );
    assert.deepEqual(
      manda.filter(una => !mandado.includes(una)),
      [],
    );
    assert.ok(!JSON.stringify(llamadas).includes('/casa/la-mia'));
    assert.deepEqual(await pagina.ver('conElAsistente()'), antes);
  });
