// Una caja: cuántos billetes y monedas, sus vales y sus comprobantes, con lo que van sumando. Nunca su saldo en libros.
import { con, nodo } from '../../../app/cimientos/piezas/renderer/nodo.ts';
import { DENOMINACIONES, nombreDe, PAPELITOS } from '../../../app/distancia/conteos/comun/caja.ts';
import {
  cifraEscrita,
  deCentavos,
  dinero,
  enCentavos,
} from '../../../app/distancia/conteos/comun/cifras.ts';
import type { Copia, Toma } from '../../copia/leer.ts';
import type { YaContado } from '../../copia/registros.ts';
import { botones, segundo, vacio } from '../../marco/piezas.ts';
import { type Campo, campo, formaDe, type SeCuenta } from './forma.ts';

const PIEZAS = 100_000;

interface Papel {
  concepto: Campo;
  importe: Campo;
  caja: HTMLElement;
}

const papel = (que: string): Papel => {
  const [concepto, importe] = [campo(que), campo('Su importe', 'decimal')];
  const caja = con(nodo('div', 'papelito'), concepto.caja, importe.caja);
  return { concepto, importe, caja };
};

/** Todos están desde el principio, escondidos: lo que se escriba en ellos se recuerda igual. */
function papeles(que: string, rotulo: string) {
  const suyos = Array.from({ length: PAPELITOS }, () => papel(que));
  const usado = ({ concepto, importe }: Papel) => concepto.dice() !== '' || importe.dice() !== '';
  const otro = segundo(rotulo, () => {
    const sigue = suyos.find(({ caja }) => caja.hidden);
    if (!sigue) return;
    sigue.caja.hidden = false;
    sigue.concepto.suyo.focus();
    otro.hidden = !suyos.some(({ caja }) => caja.hidden);
  });
  return {
    campos: suyos.flatMap(({ concepto, importe }) => [concepto, importe]),
    caja: con(nodo('div'), ...suyos.map(({ caja }) => caja), botones(otro)),
    esconder: () => {
      for (const uno of suyos) uno.caja.hidden = !usado(uno);
    },
    leer: () =>
      suyos.filter(usado).map(({ concepto, importe }) => ({
        concepto: concepto.dice(),
        importe: cifraEscrita(importe.dice(), 2) ?? '',
      })),
  };
}

export function pintarArqueo(copia: Copia, toma: Toma, ya: YaContado): SeCuenta {
  const valores = [...DENOMINACIONES.billetes, ...DENOMINACIONES.monedas];
  const piezas = valores.map(valor => {
    const que = Number(valor) > 20 ? 'Billetes de' : valor === '20' ? 'Piezas de' : 'Monedas de';
    const suyo = campo(`${que} ${nombreDe(valor)}`, 'numeric');
    suyo.suyo.placeholder = '0';
    return { valor, campo: suyo };
  });
  const vales = papeles('Vale: de quién y para qué', 'Agregar un vale');
  const comprobantes = papeles('Comprobante: de qué', 'Agregar un comprobante');
  const nota = campo('Quién estaba presente, lo que viste');
  const suma = Object.assign(nodo('strong', 'cifra'), { role: 'status' });

  const enteras = (escritas: string) => {
    const cuantas = cifraEscrita(escritas || '0');
    return cuantas && /^\d+$/.test(cuantas) && Number(cuantas) <= PIEZAS ? cuantas : null;
  };
  const sumar = () => {
    const efectivo = piezas.map(
      ({ campo: suyo, valor }) => enCentavos(valor) * BigInt(enteras(suyo.dice()) ?? 0),
    );
    const enPapeles = [...vales.leer(), ...comprobantes.leer()].map(una => enCentavos(una.importe));
    const total = [...efectivo, ...enPapeles].reduce((a, b) => a + b, 0n);
    suma.textContent = `Van ${dinero(deCentavos(total))}`;
  };

  const esta = nodo('div', 'tarjeta arqueo');
  const forma = formaDe(copia, toma, {
    cual: 'caja',
    campos: [...piezas.map(una => una.campo), ...vales.campos, ...comprobantes.campos, nota],
    dentro: [
      con(nodo('div', 'denominaciones'), ...piezas.map(una => una.campo.caja)),
      vales.caja,
      comprobantes.caja,
      nota.caja,
      suma,
    ],
    conteo() {
      if (piezas.some(una => enteras(una.campo.dice()) === null))
        return { falta: 'Las piezas de cada billete y moneda van en números enteros.' };
      const dichos = { vales: vales.leer(), comprobantes: comprobantes.leer() };
      if ([...dichos.vales, ...dichos.comprobantes].some(una => !una.concepto || !una.importe))
        return { falta: 'Cada vale y comprobante lleva de qué es y su importe.' };
      const denominaciones = Object.fromEntries(
        piezas.map(una => [una.valor, enteras(una.campo.dice())!]),
      );
      return { caja: { denominaciones, ...dichos, nota: nota.dice() } };
    },
    dice: () => suma.textContent!.replace('Van', 'Contaste'),
    alMandarse(sinRed) {
      ya.caja = suma.textContent!.replace('Van', 'Contaste');
      const sale = sinRed ? 'Sale solo en cuanto haya señal.' : 'Ya va a su compu.';
      esta.replaceWith(vacio(`${ya.caja}. ${sale}`));
    },
  });
  for (const una of [vales, comprobantes]) una.esconder();
  esta.addEventListener('input', sumar);
  sumar();
  const antes = nodo('p', 'nota');
  const alDia = ({ contados }: Toma) => {
    const contada = ya.caja ?? (contados > 0 ? 'Ya está contada' : '');
    antes.textContent = contada && `${contada}. Si la cuentas otra vez, vale lo nuevo.`;
    antes.hidden = !contada;
  };
  alDia(toma);
  return { partes: [con(esta, antes, forma)], alDia };
}
