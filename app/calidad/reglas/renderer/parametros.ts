// «Los porcentajes de la materialidad»: los que pone el despacho, y la forma donde se cambian.
import { AVISO } from '../../../cimientos/piezas/comun/borradores.ts';
import { mensajeDeForma, rotulo } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { opcionesSimples } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { botonesJuntos, ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../cimientos/piezas/renderer/pantalla.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { cerrarLaDeAhi } from '../../../cimientos/piezas/renderer/pregunta/panel.ts';
import { conEscape } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { recordarForma } from '../../../despacho/cuenta/renderer/escrito.ts';
import type { ReglasGuardadas } from '../comun/puente.ts';
import type { Parametros, Rango } from '../comun/registros.ts';
import type { VistaDeParametros } from '../comun/vista.ts';
import { decirLoQueFalta, preguntarYGuardar, soloEsta } from './guardar.ts';
import { alReves, numeroPorCiento, rangoDe, rotuloDelNivel, sirve } from './por_ciento.ts';

const COMO = [
  'Los rangos de la materialidad global por su base, los de la de ejecución por nivel de riesgo, el porcentaje del trivial y sobre qué se calcula. La norma no los fija: son juicio del despacho y se documentan (NIA 320, párrafo 14).',
  'Se ponen una vez para todas las auditorías. Cada calculadora de materialidad de Varemo los toma al armarse, en su hoja “Parámetros del despacho”, con una nota en cada cifra de quién los puso y cuándo; lo que quede vacío ahí, el equipo lo llena en esa auditoría.',
];

function campoPorCiento(etiqueta: string, valor: number | null | undefined, lugar = '') {
  const campo = nodo('input', 'campo');
  campo.type = 'text';
  campo.inputMode = 'decimal';
  campo.autocomplete = 'off';
  campo.ariaLabel = etiqueta;
  campo.placeholder = lugar;
  campo.value = valor === null || valor === undefined ? '' : String(valor);
  return campo;
}

/** Un renglón de la forma, y cómo se llama en lo que se le reclame. */
function renglonRango(etiqueta: string, nombre: string, rango: Rango | undefined) {
  const campos = (['desde', 'hasta'] as const).map((orilla, i) =>
    campoPorCiento(`${etiqueta}, ${orilla} (en por ciento)`, rango?.[i], i ? 'Hasta' : 'Desde'),
  ) as [HTMLInputElement, HTMLInputElement];
  const caja = con(
    nodo('div', 'parametros-renglon'),
    nodo('span', 'parametros-nombre', etiqueta),
    ...campos,
    nodo('span', '', '%'),
  );
  return { caja, campos, etiqueta, nombre };
}

type Renglon = ReturnType<typeof renglonRango>;

interface Leido {
  parametros?: Parametros;
  falta?: string;
  foco?: HTMLElement;
}

const sinVacios = <C extends string>(pares: [C, Rango | null][]) => {
  const llenos = pares.filter((par): par is [C, Rango] => par[1] !== null);
  return llenos.length > 0 ? (Object.fromEntries(llenos) as Record<C, Rango>) : null;
};

function forma(vista: VistaDeParametros) {
  const { valores, bases, niveles, sobre } = vista;
  const global = bases.map(base => renglonRango(base, base, valores.global?.[base]));
  const ejecucion = niveles.map(nivel =>
    renglonRango(rotuloDelNivel(nivel), nivel, valores.ejecucion?.[nivel]),
  );
  const trivial = renglonRango('Porcentaje del trivial', 'el trivial', valores.trivial);
  const riel = nodo('div', 'parametros-sobre');
  const elegida = opcionesSimples(
    'Sobre qué se calcula el trivial',
    sobre.map(valor => ({ valor, texto: `Sobre ${valor}` })),
    valores.trivial_sobre ?? null,
  );
  riel.append(elegida);
  const baja = campoPorCiento(
    'La baja de la global que pide revisar la ejecución (en por ciento)',
    valores.umbral_baja,
    'Opcional',
  );
  const contenido = [
    rotulo('La global, por su base (en por ciento de la base):'),
    ...global.map(({ caja }) => caja),
    rotulo('La de ejecución, por nivel de riesgo (en por ciento de la global):'),
    ...ejecucion.map(({ caja }) => caja),
    rotulo('El trivial:'),
    trivial.caja,
    riel,
    rotulo('La revisión al cierre:'),
    con(
      nodo('label', 'parametros-baja'),
      'Una baja de la global de ',
      baja,
      ' % o más pide revisar también la ejecución',
    ),
  ];

  function leer(): Leido {
    const renglones = [...global, ...ejecucion, trivial];
    const rangos = new Map<Renglon, Rango | null>();
    for (const renglon of renglones) {
      const [desde, hasta] = renglon.campos.map(({ value }) => numeroPorCiento(value)) as [
        number | null,
        number | null,
      ];
      const malo = renglon.campos[sirve(desde) ? 1 : 0];
      if (!sirve(desde) || !sirve(hasta))
        return {
          falta: `En “${renglon.etiqueta}”, escribe un porcentaje de más de 0 hasta 100 (por ejemplo, 5 o 0.5).`,
          foco: malo,
        };
      rangos.set(renglon, rangoDe(desde, hasta));
    }
    for (const [{ nombre, campos }, rango] of rangos)
      if (rango && alReves(rango))
        return { falta: `En “${nombre}”, el “desde” es mayor que el “hasta”.`, foco: campos[0] };
    const umbral = numeroPorCiento(baja.value);
    if (!sirve(umbral))
      return {
        falta:
          'En la baja de la global, escribe un porcentaje de más de 0 hasta 100, o déjala vacía.',
        foco: baja,
      };
    const deGlobal = sinVacios(bases.map((base, i) => [base, rangos.get(global[i]!)!]));
    const deEjecucion = sinVacios(niveles.map((nivel, i) => [nivel, rangos.get(ejecucion[i]!)!]));
    const delTrivial = rangos.get(trivial);
    const sobreQue = elegida.valor();
    return {
      parametros: {
        ...(deGlobal && { global: deGlobal }),
        ...(deEjecucion && { ejecucion: deEjecucion }),
        ...(delTrivial && { trivial: delTrivial }),
        ...(sobreQue && { trivial_sobre: sobreQue }),
        ...(umbral !== null && { umbral_baja: umbral }),
      },
    };
  }
  return { contenido, leer, primero: global[0]!.campos[0] };
}

export function parametrosDelDespacho(
  dada: VistaDeParametros | null,
  puede: boolean,
  alDia: (quedaron: ReglasGuardadas) => void,
): HTMLElement | null {
  if (!dada) return null;
  let vista = dada;
  const bloque = nodo('section', 'parametros-despacho');
  const actuales = nodo('div');
  const { renglon, decir, avisar } = mensajeDeForma();
  const leFalta = mensajeDeForma();

  function pintar(): void {
    const { renglones, quien, desde } = vista;
    const lista = con(
      nodo('ul', 'parametros-lista'),
      ...renglones.map(({ que, cuanto }) =>
        con(nodo('li'), con(nodo('p', 'nota'), negritas(`${que}:`), ` ${cuanto}.`)),
      ),
    );
    actuales.replaceChildren();
    con(
      actuales,
      renglones.length > 0
        ? lista
        : nodo(
            ...(['p', 'nota'] as const),
            'Todavía no los pone tu despacho: cada calculadora los pide en su hoja de parámetros, auditoría por auditoría.',
          ),
      renglones.length > 0 &&
        quien &&
        desde &&
        nodo('p', 'detalle', `Los puso ${quien} el ${desde}.`),
    );
  }
  pintar();
  con(
    bloque,
    nodo('h4', 'parametros-titulo', 'Los porcentajes de la materialidad'),
    actuales,
    comoFunciona(COMO),
  );
  if (!puede) return bloque;

  const suya = nodo('form', 'parametros-forma');
  suya.hidden = true;
  const cambiar = boton('boton-vidrio', vista.renglones.length > 0 ? 'Cambiarlos' : 'Ponerlos');
  const botones = botonesJuntos('bloque-botones', cambiar);
  const abrir = (abierta: boolean) => {
    ponerOculto(suya, !abierta);
    ponerOculto(botones, abierta);
  };
  let escrita: ReturnType<typeof forma>;
  const guardar = boton('boton-acento', 'Guardar los porcentajes');
  guardar.type = 'submit';
  let olvidar = () => {};
  const cerrar = () => abrir(false);
  const volverAlBoton = () => {
    cerrarLaDeAhi(suya);
    cerrar();
    cambiar.focus();
  };
  const cancelar = boton('boton-texto', 'Cancelar', () => {
    olvidar();
    volverAlBoton();
  });
  const pie = botonesJuntos('hoja-acciones', cancelar, guardar);
  conEscape(suya, volverAlBoton);
  cambiar.addEventListener('click', () => {
    decir('');
    soloEsta(cerrar);
    // Se arma cada vez: lo que se canceló no regresa; lo que se quedó a medias, sí.
    escrita = forma(vista);
    const cajas = con(nodo('div', 'parametros-forma'), ...escrita.contenido);
    const borrador = recordarForma(cajas, 'parametros');
    olvidar = borrador.quitar;
    leFalta.decir(borrador.regreso ? AVISO : '');
    suya.replaceChildren(cajas, leFalta.renglon, pie);
    // Lo que se preguntaba se fue con ella.
    ponerOculto(pie, false);
    abrir(true);
    escrita.primero.focus({ preventScroll: true });
    escrita.primero.scrollIntoView({ block: 'center', behavior: comoDesplazar() });
  });
  suya.addEventListener('submit', envio => {
    envio.preventDefault();
    const { parametros, falta = '', foco } = escrita.leer();
    decirLoQueFalta(leFalta, falta, pie, foco);
    if (!parametros) return;
    preguntarYGuardar({
      donde: suya,
      reemplaza: pie,
      cambio: { parametros, habia: { parametros: vista.valores } },
      q: {
        pregunta: '¿Guardar los porcentajes de tu despacho?',
        boton: 'Guardarlos',
        texto:
          'Valen para todas las auditorías del despacho: cada calculadora de materialidad los toma al armarse, con una nota de quién y cuándo. Lo que dejes vacío queda vacío en la calculadora. Se pueden cambiar después.',
      },
      alGuardar(quedaron) {
        vista = quedaron.parametrosVista ?? vista;
        alDia(quedaron);
        olvidar();
        cambiar.textContent = vista.renglones.length > 0 ? 'Cambiarlos' : 'Ponerlos';
        cerrar();
        pintar();
        cambiar.focus({ preventScroll: true });
        avisar('Guardados: las calculadoras de cada auditoría los toman al armarse.');
      },
    });
  });
  return con(bloque, botones, suya, renglon);
}
