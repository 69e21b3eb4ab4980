/*
 * Applies an arithmetic or comparison operator, chosen at run time by an enum value, to two
 * operands of one type. Both extension methods are pure switches, and an enum value without an arm
 * of its own gives zero or false instead of an exception.
 */
namespace Tesmira.Worlds;

public enum WorldVariableArithmeticMethod
{
    Add,
    Minus,
    Multiple,
    Divide,
    Modulo,
}

public enum WorldVariableCompareMethod
{
    Equal,
    NotEqual,
    GreaterThan,
    GreaterThanOrEqual,
    LessThan,
    LessThanOrEqual,
}

public static class WorldVariableMethodExtensions
{
    /// <summary>Never fails: integers wrap around, and dividing by zero returns zero.</summary>
    public static T Calc<T>(this WorldVariableArithmeticMethod method, T left, T right)
        where T : ISignedNumber<T>, IModulusOperators<T, T, T> =>
        method switch
        {
            // The arms are tried from the top, so -1 has to be caught before the general division.
            // For int.MinValue / -1, -left wraps back to int.MinValue, and the modulo uses 1 as
            // the divisor, which gives 0.
            WorldVariableArithmeticMethod.Add => left + right,
            WorldVariableArithmeticMethod.Minus => left - right,
            WorldVariableArithmeticMethod.Multiple => left * right,
            // The processor fails to divide the smallest integer by -1.
            WorldVariableArithmeticMethod.Divide when right == T.NegativeOne => -left,
            WorldVariableArithmeticMethod.Modulo when right == T.NegativeOne => left % T.One,
            WorldVariableArithmeticMethod.Divide when !T.IsZero(right) => left / right,
            WorldVariableArithmeticMethod.Modulo when !T.IsZero(right) => left % right,
            _ => T.Zero,
        };

    /// <summary>
    /// Floats are compared exactly, and NaN makes no method but NotEqual true.
    /// </summary>
    public static bool Compare<T>(this WorldVariableCompareMethod method, T left, T right)
        where T : IComparisonOperators<T, T, bool> =>
        method switch
        {
            WorldVariableCompareMethod.Equal => left == right,
            WorldVariableCompareMethod.NotEqual => left != right,
            WorldVariableCompareMethod.GreaterThan => left > right,
            WorldVariableCompareMethod.GreaterThanOrEqual => left >= right,
            WorldVariableCompareMethod.LessThan => left < right,
            WorldVariableCompareMethod.LessThanOrEqual => left <= right,
            _ => false,
        };
}
