/*
 * Finds null tests that bypass the engine's own equality on objects held for longer than a moment.
 * Initialize looks up the engine's base class once per compilation and registers Check for the
 * operations that test in this way. Check takes the tested operand, asks Derives whether it is an
 * engine object, and reports it if it comes from a field or from a property that CanKeep accepts.
 */
using System.Collections.Immutable;
using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Analysers;

/// <summary>
/// A destroyed engine object equals null, but only for == and !=. This rule refuses ?., ?? and patterns on objects that code keeps in a field or a
/// property; on the result of a search they are fine.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class KeptObjectAnalyser : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor Rule = new(
        "KEPT001",
        "A kept engine object is tested with == null",
        "'{0}' may be destroyed by now, which only == null and != null notice; do not use ?., ?? or patterns on it",
        "Life",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Rule);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterCompilationStartAction(start =>
        {
            // Null if the compilation doesn't know the engine; then nothing is registered and the
            // rule costs nothing more.
            var engineObject = start.Compilation.GetTypeByMetadataName("Engine.EngineObject");
            if (engineObject is null)
                return;
            start.RegisterOperationAction(
                operation => Check(operation, engineObject),
                OperationKind.ConditionalAccess,
                OperationKind.Coalesce,
                OperationKind.CoalesceAssignment,
                OperationKind.IsPattern,
                OperationKind.IsType
            );
        });
    }

    private static void Check(OperationAnalysisContext context, INamedTypeSymbol engineObject)
    {
        // Takes only the side that is tested: in "_target ?? other" that is _target, while other
        // may be anything.
        var tested = context.Operation switch
        {
            IConditionalAccessOperation access => access.Operation,
            ICoalesceOperation coalesce => coalesce.Value,
            ICoalesceAssignmentOperation assignment => assignment.Target,
            IIsPatternOperation pattern => pattern.Value,
            IIsTypeOperation type => type.ValueOperand,
            _ => null,
        };
        // A conversion would hide both the field and its type. In "(object)_target is null" the
        // loop gets down to _target, which is then judged by its declared type.
        while (tested is IConversionOperation conversion)
            tested = conversion.Operand;
        // Comes after the conversions are off, so that a cast to object doesn't let an engine
        // object through.
        if (tested is null || !Derives(tested.Type, engineObject))
            return;
        // Locals, parameters and the results of methods match neither case and stay null, so they
        // are allowed. A property that merely looks its object up is treated the same way.
        var kept = tested switch
        {
            IFieldReferenceOperation field => field.Field,
            IPropertyReferenceOperation property when CanKeep(property.Property) => property.Property,
            _ => (ISymbol?)null,
        };
        // The error marks the tested expression, not the whole operation.
        if (kept is not null)
            context.ReportDiagnostic(Diagnostic.Create(Rule, tested.Syntax.GetLocation(), kept.Name));
    }

    /// <summary>A property that can be set or has a field of its own holds an object; others look it up.</summary>
    private static bool CanKeep(IPropertySymbol property) =>
        !property.IsIndexer
        && (
            property.SetMethod is not null
            || property
                .ContainingType.GetMembers()
                .OfType<IFieldSymbol>()
                .Any(field => SymbolEqualityComparer.Default.Equals(field.AssociatedSymbol, property))
        );

    private static bool Derives(ITypeSymbol? type, INamedTypeSymbol engineObject)
    {
        // A type parameter has no base type to follow, so its constraints are searched instead,
        // also through further parameters: with T : U and U : EngineObject, T counts.
        if (type is ITypeParameterSymbol parameter)
            return parameter.ConstraintTypes.Any(constraint => Derives(constraint, engineObject));
        // Begins with the type itself, so EngineObject counts as well. An interface has no base
        // type and ends in false.
        for (; type is not null; type = type.BaseType)
            if (SymbolEqualityComparer.Default.Equals(type, engineObject))
                return true;
        return false;
    }
}
