// Lo que se anota de una auditoría y lo que le cuesta al despacho: cada cifra, con de dónde sale.
import { numeroDe } from '../../../cimientos/nube/comun/palabras.ts';
import {
  alLlenar,
  campoTexto,
  type Mensaje,
  mensajeDeForma,
  rotulo,
} from '../../../cimientos/piezas/renderer/campos/formas.ts';
import {
  campoNumero,
  type OpcionesNumero,
} from '../../../cimientos/piezas/renderer/campos/numero.ts';
import { opcionesSimples } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { botonesJuntos } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  noSePudo,
  type PanelDePregunta,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { recordarForma } from '../../cuenta/renderer/escrito.ts';
import type {
  EstadoDelCobro,
  FeesRow,
  FeesView,
  LoCobrado,
  LoQueCuesta,
} from '../comun/registros.ts';

const HORAS: OpcionesNumero = { min: 0, max: 100_000, paso: 10 };
const COBROS: { valor: EstadoDelCobro; texto: string }[] = [
  { valor: 'pagado', texto: 'Ya se pagó' },
  { valor: 'pendiente', texto: 'Todavía no se paga' },
];

const enPesos = (valor: number) =>
  `$${valor.toLocaleString('es-MX', { minimumFractionDigits: Number.isInteger(valor) ? 0 : 2, maximumFractionDigits: 2 })}`;

function cifra(numero: OpcionesNumero, lugar: string, deDonde: string) {
  const caja = campoNumero(numero);
  // Al salir de él, un importe se lee como se escribe en un papel.
  if (numero.entero === false)
    caja.campo.addEventListener('change', () => {
      const valor = numeroDe(caja.campo.value);
      if (valor >= 0) caja.campo.value = enPesos(valor);
    });
  const fuente = campoTexto(lugar, deDonde);
  return {
    campos: [caja, fuente],
    /** Sin sus signos, o null si no se escribió. La que no es una cifra queda como está, y no sirve. */
    escrita() {
      const { value } = caja.campo;
      return (Number.isNaN(numeroDe(value)) ? value.trim() : value.replace(/[$,\s]/g, '')) || null;
    },
    fuente: () => fuente.value,
  };
}

type Cifra = ReturnType<typeof cifra>;

/** Si todas las que se escribieron son cifras que sirven. */
const sirven = (cifras: readonly Cifra[], sirve: (valor: number) => boolean) =>
  cifras.every(una => una.escrita() === null || sirve(Number(una.escrita())));

/** Sin su cifra no se anota: se perdería sin decirlo. */
const FALTA_SU_CIFRA = 'Falta una cifra: sólo escribiste de dónde sale.';
const hayFuenteSola = (cifras: readonly Cifra[]) =>
  cifras.some(una => una.escrita() === null && una.fuente().trim() !== '');

interface Forma {
  /** De qué es lo que se escribe. */
  de: readonly string[];
  clave: 'anotarHonorarios' | 'anotarCosto';
  contenido: readonly Node[];
  /** Lo que se manda; sin nada que mandar, dice por qué. */
  leer: (decir: Mensaje['decir']) => (() => Promise<{ ok: true } | { error: string }>) | null;
  alAnotar: () => unknown;
}

function armar({ de, clave, contenido, leer, alAnotar }: Forma): HTMLFormElement {
  const anotar = boton('boton-acento', 'Anotar');
  anotar.type = 'submit';
  const { renglon, decir } = mensajeDeForma();
  const botones = botonesJuntos('bloque-botones', renglon, anotar);
  const forma = con(nodo('form', 'honorarios-forma'), ...contenido, botones);
  const borrador = recordarForma(forma, clave, ...de);
  let pregunta: PanelDePregunta | null = null;
  // Con otra cifra ya no es lo que se preguntó: se pregunta otra vez.
  alLlenar(forma, () => pregunta?.cerrarPregunta?.());
  forma.addEventListener('submit', envio => {
    envio.preventDefault();
    const mandar = leer(decir);
    if (!mandar) return;
    decir('');
    // Lo que no se pudo se lee en la pregunta, que sigue abierta: ahí está la vista, y se intenta otra vez.
    const alSi = async () => {
      const hecho = await mandar();
      if ('error' in hecho) throw noSePudo(hecho.error);
      borrador.quitar();
      decir('Anotado.');
      await alAnotar();
    };
    pregunta = preguntaEn(forma, preguntaDe(clave), alSi, { reemplaza: anotar });
  });
  return forma;
}

/** Lo que ya se anotó se cambia por otra cosa, y no se quita. */
const loAnotado = <V extends string | number>(
  etiqueta: string,
  opciones: readonly { valor: V; texto: string }[],
  hay: V | null,
) => {
  const riel = opcionesSimples(etiqueta, opciones, hay, () => {}, hay === null);
  riel.classList.toggle('en-pares', opciones.length > 3);
  return riel;
};

/** Lo que no se tocó no se manda: mientras la forma estaba abierta, alguien más lo pudo cambiar. */
const siCambio = <V>(valor: V, antes: V): V | null => (valor === antes ? null : valor);

export function formaHonorarios(
  { empresa, ejercicio, anotado }: FeesRow,
  alAnotar: () => unknown,
  { tamanos, complejidades }: FeesView['opciones'],
): HTMLFormElement {
  const monto = cifra(
    {
      lugar: 'Lo que se cobró, sin IVA',
      entero: false,
      etiqueta: 'Lo que se cobró por la auditoría, sin IVA',
    },
    ...(['De dónde sale: la carta de encargo', 'De dónde sale lo que se cobró'] as const),
  );
  const otras = cifra(
    { ...HORAS, lugar: 'Otras horas', etiqueta: 'Las horas de tu equipo que Varemo no mide' },
    'De dónde salen: tus tiempos',
    'De dónde salen las otras horas: el registro de tiempos del despacho',
  );
  const presupuesto = cifra(
    {
      ...HORAS,
      lugar: 'Presupuestadas',
      etiqueta: 'Las horas de tu equipo que se presupuestaron',
    },
    'De dónde salen: tu presupuesto',
    'De dónde salen las horas presupuestadas',
  );
  const cifras = [monto, otras, presupuesto];
  const tamano = loAnotado('Su tamaño, por sus ventas del año', tamanos, anotado.tamano);
  const complejidad = loAnotado('Su complejidad', complejidades, anotado.complejidad);
  const cobro = loAnotado('Si ya se pagaron sus honorarios', COBROS, anotado.cobro);
  return armar({
    de: [empresa, ejercicio],
    clave: 'anotarHonorarios',
    contenido: [
      ...cifras.flatMap(una => una.campos),
      rotulo('Sus ventas del año, para comparar con otras parecidas:'),
      tamano,
      rotulo('Su complejidad:'),
      complejidad,
      rotulo('Sus honorarios:'),
      cobro,
    ],
    leer(decir) {
      const dicho: LoCobrado = {
        empresa,
        ejercicio,
        monto: monto.escrita(),
        fuente: monto.fuente(),
        otrasHoras: otras.escrita(),
        fuenteHoras: otras.fuente(),
        presupuesto: presupuesto.escrita(),
        fuentePresupuesto: presupuesto.fuente(),
        tamano: siCambio(tamano.valor(), anotado.tamano),
        complejidad: siCambio(complejidad.valor(), anotado.complejidad),
        cobro: siCambio(cobro.valor(), anotado.cobro),
      };
      const cambio =
        cifras.some(una => una.escrita() !== null) ||
        [dicho.tamano, dicho.complejidad, dicho.cobro].some(valor => valor !== null);
      if (!cambio)
        decir(
          'Escribe lo que se cobró, las horas de tu equipo o lo que cambió, con de dónde sale.',
        );
      else if (!sirven(cifras, valor => valor >= 0))
        decir('Escribe sólo la cifra, por ejemplo 185,000 (o 185000).', true);
      else if (hayFuenteSola(cifras)) decir(FALTA_SU_CIFRA, true);
      else return () => varemo.anotarHonorarios(dicho);
      return null;
    },
    alAnotar,
  });
}

export function formaCostoDespacho(alAnotar: () => unknown): HTMLFormElement {
  const hora = cifra(
    {
      lugar: 'Una hora de tu equipo',
      entero: false,
      etiqueta: 'Lo que le cuesta a tu despacho una hora de su equipo',
    },
    'De dónde sale: tu nómina entre tus horas',
    'De dónde sale lo que cuesta una hora',
  );
  const claude = cifra(
    {
      lugar: 'Claude al mes, por lugar',
      entero: false,
      etiqueta: 'Lo que paga tu despacho al mes por cada lugar de Claude que hace papeles',
    },
    ...(['De dónde sale: su factura', 'De dónde sale lo que pagas por Claude'] as const),
  );
  const cifras = [hora, claude];
  return armar({
    de: [],
    clave: 'anotarCosto',
    contenido: cifras.flatMap(una => una.campos),
    leer(decir) {
      const dicho: LoQueCuesta = {
        costoHora: hora.escrita(),
        fuenteCosto: hora.fuente(),
        claudeMes: claude.escrita(),
        fuenteClaude: claude.fuente(),
      };
      if (dicho.costoHora === null && dicho.claudeMes === null)
        decir(
          'Escribe lo que cuesta una hora de tu equipo o lo que pagas por Claude, con de dónde sale.',
        );
      else if (!sirven(cifras, valor => valor > 0))
        decir('Escribe sólo la cifra, por ejemplo 450.', true);
      else if (hayFuenteSola(cifras)) decir(FALTA_SU_CIFRA, true);
      else return () => varemo.anotarCostoDespacho(dicho);
      return null;
    },
    alAnotar,
  });
}
