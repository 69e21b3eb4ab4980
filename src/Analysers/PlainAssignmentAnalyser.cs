using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Analysers;

/// <summary>
/// One statement does one thing, so that a reader can set a breakpoint on it and a diff shows what changed.
/// <c>(a, b) = (x, y)</c> is for swaps, where no order of single assignments would do.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class PlainAssignmentAnalyser : DiagnosticAnalyzer
{
    public const string Id = "PLAIN001";

    private static readonly DiagnosticDescriptor Rule = new(
        Id,
        "A tuple assignment is for swaps",
        "Assign each value in a statement of its own; a tuple is for swaps",
        "Plainness",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true
    );

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics => ImmutableArray.Create(Rule);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterSyntaxNodeAction(Check, SyntaxKind.SimpleAssignmentExpression);
    }

    private static void Check(SyntaxNodeAnalysisContext context)
    {
        var assignment = (AssignmentExpressionSyntax)context.Node;
        if (TupleAssignment.InOrder(assignment) is not null)
            context.ReportDiagnostic(Diagnostic.Create(Rule, assignment.GetLocation()));
    }
}
