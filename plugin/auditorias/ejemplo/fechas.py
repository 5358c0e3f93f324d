"""De qué fechas habla el ejemplo: siempre parece que la auditoría va en estos días."""

from datetime import UTC, date, datetime, time, timedelta
from functools import cached_property

from expediente.dias import MESES, larga
from expediente.tiempos import en_texto


# Hace cuántos días hábiles llegó lo primero que se pidió: antes de preparar la auditoría.
LLEGO = 24


def fin_de_mes(ano: int, mes: int) -> date:
    return date(ano + mes // 12, mes % 12 + 1, 1) - timedelta(days=1)


def entre_semana(dia: date, paso: int = 1) -> date:
    """Ese día o, si cae en sábado o domingo, el hábil más cercano para ese lado."""
    while dia.weekday() > 4:
        dia += timedelta(days=paso)
    return dia


class Fechas:
    """El corte es el último fin de trimestre, de junio en adelante, que pasó hace mes y medio."""

    def __init__(self, hoy: date) -> None:
        self.hoy = hoy
        cortes = (fin_de_mes(ano, mes) for ano in (hoy.year, hoy.year - 1) for mes in (12, 9, 6))
        self.corte = next(corte for corte in cortes if corte + timedelta(days=45) <= hoy)
        self.ano = self.corte.year
        self.inicio = date(self.ano, 1, 1)

    @cached_property
    def encargo(self) -> date:
        """Cuando se firmó la carta y el equipo confirmó su independencia: antes de ir a la empresa."""
        return self.corte - timedelta(days=20)

    @cached_property
    def ejercicio(self) -> str:
        return str(self.ano)

    @cached_property
    def es_final(self) -> bool:
        return self.corte.month == 12

    @cached_property
    def visita_final(self) -> date:
        return entre_semana(self.hoy + timedelta(days=12) if self.es_final else date(self.ano + 1, 2, 20))

    @cached_property
    def informe(self) -> date:
        """Para cuándo se prometió."""
        return entre_semana(self.hoy + timedelta(days=45) if self.es_final else date(self.ano + 1, 3, 31), -1)

    @cached_property
    def al_corte(self) -> str:
        return f"al {larga(self.corte)}"

    @cached_property
    def mes(self) -> str:
        """El mes del corte: “septiembre”."""
        return MESES[self.corte.month - 1]

    def en(self, dias: int) -> str:
        """En tantos días, o hace tantos si es negativo. Nada se pide para un sábado ni un domingo."""
        return entre_semana(self.hoy + timedelta(days=dias), 1 if dias > 0 else -1).isoformat()

    def hace(self, dias: int, hora: float = 12) -> str:
        """Hace tantos días hábiles, a esa hora del centro de México, como la guardan los registros."""
        dia = self.hoy
        while dias > 0:
            dia -= timedelta(days=1)
            dias -= dia.weekday() < 5
        momento = datetime.combine(dia, time(), UTC) + timedelta(hours=hora + 6)
        return en_texto(momento.timestamp())
