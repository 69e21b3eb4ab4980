using System;
using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.Diagnostics;
using Microsoft.CodeAnalysis.Operations;

namespace Analysers;

/// <summary>
/// The fishing game's classes are given their collaborators by the game's container, and so are those that drive it. The static Instance is for code
/// that has no container; an installer may bind one.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class InstanceAnalyser : DiagnosticAnalyzer
{
    private static readonly DiagnosticDescriptor Rule = new(
        "INSTANCE001",
        "Collaborators are injected",
        "Take {0} from the game's container, in the constructor or by [Inject]; {0}.Instance hides who uses whom, and for how long",
        "Order",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Rule);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterOperationAction(Check, OperationKind.PropertyReference);
    }

    private static void Check(OperationAnalysisContext context)
    {
        var property = ((IPropertyReferenceOperation)context.Operation).Property;
        if (property is not { IsStatic: true, Name: "Instance", ContainingAssembly.Name: "Tesmira.Fishing" })
            return;
        var user = context.ContainingSymbol.ContainingType;
        if (SymbolEqualityComparer.Default.Equals(user, property.ContainingType) || user.Name.EndsWith("Installer", StringComparison.Ordinal))
            return;
        context.ReportDiagnostic(Diagnostic.Create(Rule, context.Operation.Syntax.GetLocation(), property.ContainingType.Name));
    }
}
